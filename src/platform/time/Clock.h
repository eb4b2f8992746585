#pragma once
// The one source of time. Timers, tweens, the animation clock and the game clock all hang on it; tests and scripted
// plays step it by hand.
#include <cstdint>

namespace platform {

class Clock {
 public:
  static double now();                  // ms since the program started
  static std::uint32_t milliseconds();  // the same, whole; never 0
  static std::int64_t wall();           // ms since the epoch; timers never follow its changes
  static std::int64_t sinceBoot();      // whole s since the device was switched on, asleep or awake; nobody can set it

  // From now on time stands still but for `step`, and begins at 0, so that all repeats exactly. The wall clock steps
  // along, from `wall` if given.
  static void stepByHand(std::int64_t wall = 0);
  static void runByItself();  // again, as at the start
  static bool steppedByHand();
  static void step(double milliseconds);
  static void setWall(std::int64_t milliseconds);  // as if the player had set the clock
};

}  // namespace platform
