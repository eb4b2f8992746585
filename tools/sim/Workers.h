#pragma once
// Calls `job` for each number from 0 to `jobs - 1`, and returns the results in this order. The work is shared by
// several processes; threads can't do it, since objects belong to one thread. `Result` must be trivially copyable.
#include <sys/wait.h>
#include <unistd.h>

#include <cstdint>
#include <cstdio>
#include <utility>
#include <vector>

namespace sim {

template <class Result, class Job>
std::vector<Result> runInProcesses(int jobs, int processes, Job job) {
  std::vector<Result> results(std::size_t(jobs), Result{});
  std::vector<std::pair<int, int>> workers;  // process id and pipe
  // Each process does neighboring jobs, so that regular jobs that take longer are shared, too.
  auto firstJobOf = [&](int worker) { return int(std::int64_t(jobs) * worker / processes); };
  std::fflush(nullptr);
  for (int worker = 0; worker < processes; ++worker) {
    int ends[2];
    if (pipe(ends) != 0) break;
    int process = fork();
    if (process == 0) {
      close(ends[0]);
      for (int number = firstJobOf(worker); number < firstJobOf(worker + 1); ++number) {
        Result result = job(number);
        if (write(ends[1], &result, sizeof result) != sizeof result) break;
      }
      _exit(0);
    }
    close(ends[1]);
    workers.push_back({process, ends[0]});
  }
  for (int worker = 0; worker < int(workers.size()); ++worker) {
    auto [process, pipe] = workers[std::size_t(worker)];
    auto* at = reinterpret_cast<char*>(results.data() + firstJobOf(worker));
    auto* end = reinterpret_cast<char*>(results.data() + firstJobOf(worker + 1));
    while (at < end) {
      ssize_t got = read(pipe, at, std::size_t(end - at));
      if (got <= 0) break;  // the process has crashed, and its other results stay empty
      at += got;
    }
    close(pipe);
    waitpid(process, nullptr, 0);
  }
  return results;
}

}  // namespace sim
