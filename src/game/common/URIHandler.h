#pragma once
// The addresses through which the game was started or called back. Whoever listens hears them once the menu stands, and
// again each time that it is built. Today nobody does.
#include <string>
#include <vector>

#include "base/Handler.h"

namespace common {

class URIHandler {
 public:
  using Invocation = std::vector<std::string>;
  static void listen();  // called once, when the game starts
  static void init();    // the menu stands: tells all so far, oldest first
  static base::Signal<const Invocation&>& invoked();

  // Not called by the game today.
  static Invocation popEvent();  // the newest, which leaves the list; empty when there is none
  static int eventCount();
};

}  // namespace common
