#pragma once
// Collects the URIs through which the game was launched, or brought back to the front. Listeners receive all of them
// once the menu is open, and again whenever the menu is rebuilt. Nothing listens today.
#include <string>
#include <vector>

#include "base/Handler.h"

namespace common {

class URIHandler {
 public:
  using Invocation = std::vector<std::string>;
  static void listen();  // called once, when the game starts
  static void init();    // called when the menu is open; sends all URIs so far, oldest first
  static base::Signal<const Invocation&>& invoked();

  // Not called by the game today.
  static Invocation popEvent();  // removes and returns the newest one; empty if there is none
  static int eventCount();
};

}  // namespace common
