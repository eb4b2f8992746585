#pragma once
#include <sys/resource.h>

#include <csignal>
#include <functional>

// Runs `action` while no file can become longer than this, as if the disk was full.
inline void withFullDisk(rlim_t longest, const std::function<void()>& action) {
  struct Limit {
    Limit() { getrlimit(RLIMIT_FSIZE, &before); }
    ~Limit() { setrlimit(RLIMIT_FSIZE, &before); }  // even if `action` throws an exception
    rlimit before;
  } limit;
  const rlimit full{longest, limit.before.rlim_max};
  std::signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &full);
  action();
}
