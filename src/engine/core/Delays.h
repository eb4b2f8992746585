#pragma once
// Calls that wait for their owner's time, not for the clock on the wall: they stand while the owner is paused and go
// when it goes.
#include <algorithm>
#include <cstdint>
#include <functional>
#include <vector>

namespace core {

class Delays {
 public:
  // After so many ms of the owner's ticks, in the order in which they fall due. The key serves to cancel.
  std::uint32_t after(int milliseconds, std::function<void()> function) {
    waiting_.push_back({now_ + std::max(0, milliseconds), ++lastKey_, std::move(function)});
    return lastKey_;
  }
  void cancel(std::uint32_t key) {
    std::erase_if(waiting_, [key](const Call& call) { return call.key == key; });
  }
  void clear() { waiting_.clear(); }
  bool empty() const { return waiting_.empty(); }
  std::int64_t now() const { return now_; }  // ms ticked

  // What a call adds waits for the next tick, however short its delay.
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
