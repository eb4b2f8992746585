#pragma once
#include <functional>

namespace battle {

// A heart breaks over a dark mask: the player has lost a point of energy. Input is off meanwhile.
class EffectHeartBroken {
 public:
  // While one is shown, a second request is dropped with its callback. Answers also when the figure cannot be
  // had.
  static void show(std::function<void()> removeCallback = {});
  static void destroy();  // ends it now, with its callback
};

}  // namespace battle
