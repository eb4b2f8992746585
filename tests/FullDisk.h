#pragma once
#include <sys/resource.h>

#include <csignal>
#include <functional>

// Runs `action` while no file can become longer than this, as if the disk was full.
inline void withFullDisk(rlim_t longest, const std::function<void()>& action) {
  rlimit size;
  getrlimit(RLIMIT_FSIZE, &size);
  const rlimit full{longest, size.rlim_max};
  std::signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &full);
  action();
  setrlimit(RLIMIT_FSIZE, &size);
}
