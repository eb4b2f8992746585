#pragma once
// One-shot and repeating timers in ms. They fire between frames, never inside the call that sets them, in the order
// of their due times, then of their making. No pause of game or battle holds them.
#include <cstdint>
#include <functional>

#include "base/Handler.h"

namespace platform {

class Timers {
 public:
  // Returns a key, never 0. A delay of 0 or less means the next turn.
  static std::uint32_t set(const base::Life& life, double delay, std::function<void()> function);
  static bool cancel(std::uint32_t key);  // of a fired, unknown or 0 key: nothing happens

  static void runDue();     // called by the main loop
  static void forgetAll();  // at the end of the program
  static double nextDue();  // ms until the next one is due; infinity when none waits
};

// Made stopped. The first firing comes one full period after `start`; starting while it runs changes nothing.
class RepeatingTimer {
 public:
  explicit RepeatingTimer(double period) : period_(period) {}
  ~RepeatingTimer() { stop(); }
  RepeatingTimer(const RepeatingTimer&) = delete;
  RepeatingTimer& operator=(const RepeatingTimer&) = delete;

  base::Signal<>& fired() { return fired_; }
  base::Signal<>& completed() { return completed_; }  // after the last firing of a counted run

  void start(int firings = 0);  // 0: until stopped
  void stop();
  void restart(int firings = 0);
  bool running() const { return key_ != 0; }
  void setPeriod(double period) { period_ = period; }  // from the next firing on
  double period() const { return period_; }

 private:
  void fire();
  double period_;
  int left_ = 0;
  std::uint32_t key_ = 0;
  base::Scope scope_;
  base::Signal<> fired_, completed_;
};

}  // namespace platform
