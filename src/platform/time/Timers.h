#pragma once
// One-shot and repeating timers. Times are in ms. Timers fire between frames, never within `set`, in the order in which
// they are due. Pausing the game or a battle doesn't stop them.
#include <cstdint>
#include <functional>

#include "base/Handler.h"

namespace platform {

class Timers {
 public:
  // Returns a key for `cancel`, never 0. With a delay of 0 or less, the timer fires as soon as possible.
  static std::uint32_t set(const base::Life& life, double delay, std::function<void()> function);
  static bool cancel(std::uint32_t key);  // returns false if there is no such timer, or it has fired

  static void runDue();     // called by the main loop
  static void forgetAll();  // at the end of the program
  static double nextDue();  // ms until the next one is due; infinity if there is none
};

// Fires for the first time one period after `start`. Calling `start` again while it runs has no effect.
class RepeatingTimer {
 public:
  explicit RepeatingTimer(double period) : period_(period) {}
  ~RepeatingTimer() { stop(); }
  RepeatingTimer(const RepeatingTimer&) = delete;
  RepeatingTimer& operator=(const RepeatingTimer&) = delete;

  base::Signal<>& fired() { return fired_; }
  base::Signal<>& completed() { return completed_; }  // sent after the last firing, if `start` has limited their number

  void start(int firings = 0);  // 0: fires until `stop`
  void stop();
  void restart(int firings = 0);
  bool running() const { return key_ != 0; }
  void setPeriod(double period) { period_ = period; }  // takes effect after the next firing
  double period() const { return period_; }

 private:
  void fire();
  double period_;
  int firingsLeft_ = 0;
  std::uint32_t key_ = 0;
  base::Scope scope_;
  base::Signal<> fired_, completed_;
};

}  // namespace platform
