#pragma once
// The time for timers, tweens, animations and the game clock, and the current date. Tests and scripts can step it by
// hand, so that every run is the same.
#include <cstdint>

namespace platform {

class Clock {
 public:
  static double now();                  // ms since the program started
  static std::uint32_t milliseconds();  // the same plus 1, as a whole number
  static std::int64_t wall();           // date and time, in ms since 1970 UTC; timers don't use it
  static std::int64_t sinceBoot();      // s since the device was switched on, including sleep; players can't change it

  // From now on, `now` returns the sum of all steps. `wall` is the new date and time; 0 keeps the current one.
  static void stepByHand(std::int64_t wall = 0);
  static void runByItself();  // undoes `stepByHand`
  static bool steppedByHand();
  static void step(double milliseconds);
  static void setWall(std::int64_t milliseconds);  // simulates a player who changes the device's clock
};

}  // namespace platform
