#pragma once
// What a program of `bench/` counts. Include it once in each.
#include <cstdlib>
#include <ctime>
#include <new>

namespace {

[[maybe_unused]] long allocations = 0;

[[maybe_unused]] double processorTime(clockid_t clock = CLOCK_THREAD_CPUTIME_ID) {  // ms; of this thread
  timespec now;
  clock_gettime(clock, &now);
  return double(now.tv_sec) * 1e3 + double(now.tv_nsec) / 1e6;
}

}  // namespace

void* operator new(std::size_t size) {
  ++allocations;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }
