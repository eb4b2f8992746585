#pragma once
// For steps of the packer that compile many independent files.
#include <algorithm>
#include <atomic>
#include <exception>
#include <mutex>
#include <thread>
#include <vector>

namespace pack {

// Runs work(0) to work(count - 1) on all processor cores, and returns when all of them have ended. If one throws, no
// further ones start, and the exception is rethrown here.
template <class Work>
void parallelFor(std::size_t count, Work&& work) {
  std::atomic<std::size_t> next = 0;
  std::exception_ptr failure;
  std::mutex mutex;
  auto worker = [&] {
    for (std::size_t i; (i = next++) < count;) try {
        work(i);
      } catch (...) {
        std::lock_guard lock(mutex);
        if (!failure) failure = std::current_exception();
        next = count;
      }
  };
  std::vector<std::jthread> threads(std::min<std::size_t>(count, std::max(1u, std::thread::hardware_concurrency())));
  for (auto& thread : threads) thread = std::jthread(worker);
  threads.clear();
  if (failure) std::rethrow_exception(failure);
}

}  // namespace pack
