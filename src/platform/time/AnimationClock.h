#pragma once
// Drives frame movies, skeletons and particles in seconds. A member taken off is frozen, not reset. Members come and
// go inside a step. It stands still while the display is stopped.
#include "base/Handler.h"

namespace platform {

class Animated : public base::Object {
 public:
  virtual void advanceTime(double /*seconds*/) {}
  // While this is true, neither this clock nor a tween moves the member.
  virtual bool isFrozen() const { return false; }
};

class AnimationClock {
 public:
  static void add(Animated* member);  // at most once each; held weakly
  static void remove(Animated* member);
  static bool contains(const Animated* member);
  static void advance(double seconds);  // called by the main loop
};

}  // namespace platform
