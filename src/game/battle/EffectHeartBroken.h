#pragma once
#include <functional>

namespace battle {

// Shows a heart that breaks over the dimmed screen, when the player has lost one. Input is off meanwhile.
class EffectHeartBroken {
 public:
  // Does nothing while a heart is already shown; `removeCallback` is then never called. If the animation can't be
  // loaded, `removeCallback` is called immediately.
  static void show(std::function<void()> removeCallback = {});
  static void destroy();  // removes the heart immediately, and calls its callback
};

}  // namespace battle
