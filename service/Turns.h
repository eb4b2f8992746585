#pragma once
// Decides which request is handled next, so that an address with many slow requests delays hardly anybody else. Each
// address has a queue, and the next request is from the address that has used the least processor time. An address
// that comes back after a pause continues at the time of the others. So nobody can save up time, and players needn't
// wait for the queues of other addresses, however many there are.
#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <string>

namespace service {

double processorTime();  // processor time of this thread, in ms

class Turns {
 public:
  void add(const std::string& address, std::function<void()> handle);
  void run(double longest);  // handles requests until they have taken this processor time, in ms
  bool isEmpty() const;

 private:
  struct Queue {
    double usedTime = 0;        // ms
    std::uint64_t arrival = 0;  // of two queues with the same time, the one that came first is next
    std::deque<std::function<void()>> requests = {};
  };
  void handleNext();
  std::map<std::string, Queue> queues_;  // by address
  double servedTime_ = 0;                // the time at which the last served address began its turn, in ms
  std::uint64_t arrivals_ = 0;
};

}  // namespace service
