#pragma once
// The part of the main loop that needs no window. In the game, `App` calls `deliver` and `advance` between the window
// events and drawing. Simulations and tests call `runOnce`. The game service has no frames, and calls only `deliver`.
#include "base/Handler.h"

namespace platform {

class Loop {
 public:
  static void runOnce(double milliseconds);  // steps the clock, then does everything that is due

  static void deliver();  // runs due timers, then the callbacks of finished loads and network requests
  // Sends `frame`, then advances tweens and animations.
  static void advance(double seconds, bool tweens = true, bool animations = true);
  static base::Signal<>& frame();  // sent once per frame; drives the game clock, for instance
};

}  // namespace platform
