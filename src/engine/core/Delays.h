#pragma once
// Delayed calls that run on the time of their owner, such as a battle: the time only advances when the owner calls
// `tick`. So the calls wait while the owner is paused, and are dropped when it is destroyed.
#include <algorithm>
#include <cstdint>
#include <functional>
#include <vector>

namespace core {

class Delays {
 public:
  // Calls the function after this many ms of the owner's time. Returns a key for `cancel`.
  std::uint32_t after(int milliseconds, std::function<void()> function) {
    waiting_.push_back({now_ + std::max(0, milliseconds), ++lastKey_, std::move(function)});
    return lastKey_;
  }
  void cancel(std::uint32_t key) {
    std::erase_if(waiting_, [key](const Call& call) { return call.key == key; });
  }
  void clear() { waiting_.clear(); }
  bool empty() const { return waiting_.empty(); }
  std::int64_t now() const { return now_; }  // the time of the owner, in ms: the sum of all ticks

  // Runs the calls that are due, the earliest first. Calls that they add run in the next tick at the earliest.
  void tick(int milliseconds) {
    now_ += milliseconds;
    for (std::uint32_t newest = lastKey_;;) {
      auto next = waiting_.end();
      for (auto call = waiting_.begin(); call != waiting_.end(); ++call)
        if (call->due <= now_ && call->key <= newest && (next == waiting_.end() || call->due < next->due)) next = call;
      if (next == waiting_.end()) return;
      auto function = std::move(next->function);
      waiting_.erase(next);
      function();
    }
  }

 private:
  struct Call {
    std::int64_t due;
    std::uint32_t key;  // later calls have higher keys
    std::function<void()> function;
  };
  std::vector<Call> waiting_;
  std::int64_t now_ = 0;
  std::uint32_t lastKey_ = 0;
};

}  // namespace core
