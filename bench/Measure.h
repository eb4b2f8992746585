#pragma once
// Counts memory allocations and processor time. Include it in only one source of a program: it replaces `operator new`.
#include <cstdlib>
#include <ctime>
#include <new>

namespace {

[[maybe_unused]] long allocations = 0;

// Returns the processor time in ms. Without an argument, it is that of this thread.
[[maybe_unused]] double processorTime(clockid_t clock = CLOCK_THREAD_CPUTIME_ID) {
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
