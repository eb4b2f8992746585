#pragma once
// One turn of the main loop as far as it needs no window. The application runs its parts between events and drawing;
// tests and simulations turn it by themselves.
#include "base/Handler.h"

namespace platform {

class Loop {
 public:
  static void runOnce(double milliseconds);  // in stepped time: lets so much pass, then does all that follows

  static void deliver();  // due timers, then finished loads and transfers
  static void advance(double seconds, bool tweens = true, bool animations = true);  // `frame` first
  static base::Signal<>& frame();  // what happens once a frame, such as the tick of the game clock
};

}  // namespace platform
