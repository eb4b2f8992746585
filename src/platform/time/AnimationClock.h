#pragma once
// Advances frame animations, skeletons and particles once per frame, while `DisplayPlatform` is running. An object that
// is removed keeps its current state. Objects can be added and removed during `advance`.
#include "base/Handler.h"

namespace platform {

class Animated : public base::Object {
 public:
  virtual void advanceTime(double /*seconds*/) {}
  // While this is true, the animation clock and tweens skip the object.
  virtual bool isFrozen() const { return false; }
};

class AnimationClock {
 public:
  static void add(Animated* member);  // doesn't keep it alive; adding it twice has no effect
  static void remove(Animated* member);
  static bool contains(const Animated* member);
  static void advance(double seconds);  // called by the main loop
};

}  // namespace platform
