#pragma once
// Collects fingers and mouse during a turn and delivers them once, as one event: inner objects before those that hold
// them, the stage last.
#include "base/Geometry.h"

namespace platform {

class Touches {
 public:
  // Window pixels. Both the window's events and scripted plays come in here.
  static void down(int finger, base::Point window);
  static void move(int finger, base::Point window);  // a finger that is up hovers
  static void up(int finger, base::Point window);
  static void cancelAll();  // when the stage's input goes off

  static void deliver();  // called by the main loop
};

}  // namespace platform
