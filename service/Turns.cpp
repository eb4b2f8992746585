/*
 * Queues requests by address, and charges each address for the processor time that its requests
 * take, which then decides whose turn is next.
 */
#include "service/Turns.h"

#include <algorithm>
#include <ctime>
#include <tuple>

#include "base/Log.h"

namespace service {

double processorTime() {
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
}

void Turns::add(const std::string& address, std::function<void()> handle) {
  Queue& queue = queues_[address];
  if (queue.requests.empty()) {
    queue.usedTime = std::max(queue.usedTime, servedTime_);
    queue.arrival = ++arrivals_;
  }
  queue.requests.push_back(std::move(handle));
}

bool Turns::isEmpty() const {
  return std::ranges::all_of(queues_, [](const auto& one) { return one.second.requests.empty(); });
}

void Turns::run(double longest) {
  // The time is checked only between requests, so a slow one can exceed the limit.
  for (double begun = processorTime(); !isEmpty() && processorTime() - begun < longest;) handleNext();
}

void Turns::handleNext() {
  auto order = [](const auto& one) {
    const Queue& queue = one.second;
    // false sorts before true, so empty queues come last. At least one request must be waiting, or
    // front() below would be undefined.
    return std::tuple(queue.requests.empty(), queue.usedTime, queue.arrival);
  };
  Queue& next = std::ranges::min_element(queues_, {}, order)->second;
  auto handle = std::move(next.requests.front());
  next.requests.pop_front();
  servedTime_ = next.usedTime;
  double begun = processorTime();
  base::guarded("request", handle);
  next.usedTime += processorTime() - begun;
  // Forgetting these queues changes nothing, since add() would raise their time to servedTime_
  // anyway.
  std::erase_if(queues_, [this](const auto& one) {
    const Queue& queue = one.second;
    return queue.requests.empty() && queue.usedTime <= servedTime_;
  });
}

}  // namespace service
