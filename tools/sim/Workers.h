#pragma once
// Calls `job` for each number from 0 to `jobs - 1`, and returns the results in this order. The work is shared by
// several processes; threads can't do it, since objects belong to one thread. `Result` must be trivially copyable.
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <vector>

namespace sim {

template <class Result, class Job>
std::vector<Result> runInProcesses(int jobs, int processes, Job job) {
  std::vector<Result> results(std::size_t(jobs), Result{});
  std::vector<std::pair<int, int>> workers;  // process id and pipe
  std::fflush(nullptr);
  for (int worker = 0; worker < processes; ++worker) {
    int ends[2];
    if (pipe(ends) != 0) break;
    int process = fork();
    if (process == 0) {
      close(ends[0]);
      for (int number = worker; number < jobs; number += processes) {
        Result result = job(number);
        if (write(ends[1], &result, sizeof result) != sizeof result) break;
      }
      _exit(0);
    }
    close(ends[1]);
    workers.push_back({process, ends[0]});
  }
  for (std::size_t worker = 0; worker < workers.size(); ++worker) {
    for (std::size_t number = worker; number < results.size(); number += workers.size()) {
      auto* at = reinterpret_cast<char*>(&results[number]);
      for (std::size_t got = 0; got < sizeof(Result);) {
        ssize_t more = read(workers[worker].second, at + got, sizeof(Result) - got);
        if (more <= 0) break;  // the process has crashed, and its other results stay empty
        got += std::size_t(more);
      }
    }
    close(workers[worker].second);
    waitpid(workers[worker].first, nullptr, 0);
  }
  return results;
}

}  // namespace sim
