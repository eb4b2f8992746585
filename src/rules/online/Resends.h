#pragma once
// Resends requests that got no reply: one in each period, in the order in which they failed.
#include <deque>
#include <functional>

#include "platform/time/Timers.h"

namespace online {

class Resends {
 public:
  explicit Resends(double period) : timer_(period) {
    timer_.fired().add({scope_, [this] { next(); }});
  }
  void add(std::function<void()> again) {
    waiting_.push_back(std::move(again));
    timer_.start();
  }
  void setPeriod(double period) { timer_.setPeriod(period); }

 private:
  void next() {
    auto again = std::move(waiting_.front());
    waiting_.pop_front();
    if (waiting_.empty()) timer_.stop();
    again();
  }
  std::deque<std::function<void()>> waiting_;
  platform::RepeatingTimer timer_;
  base::Scope scope_;
};

}  // namespace online
