#pragma once
// Resends failed requests: one in each period, in the order in which they failed.
#include <deque>
#include <functional>

#include "platform/time/Timers.h"

namespace online {

class RetryQueue {
 public:
  explicit RetryQueue(double period) : timer_(period) {
    timer_.fired().add({scope_, [this] { resendNext(); }});
  }
  void add(std::function<void()> resend) {
    queue_.push_back(std::move(resend));
    timer_.start();
  }
  void setPeriod(double period) { timer_.setPeriod(period); }

 private:
  void resendNext() {
    auto resend = std::move(queue_.front());
    queue_.pop_front();
    if (queue_.empty()) timer_.stop();
    resend();
  }
  std::deque<std::function<void()>> queue_;
  platform::RepeatingTimer timer_;
  base::Scope scope_;
};

}  // namespace online
