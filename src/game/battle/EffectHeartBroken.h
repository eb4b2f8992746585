#pragma once
#include <functional>

namespace battle {

// Shows a heart that breaks over the dimmed screen, when the player has lost one. Input is off meanwhile.
class EffectHeartBroken {
 public:
  // Ignored while a heart is already shown: then `removeCallback` is never called. If the animation can't be loaded, it
  // is called right away.
  static void show(std::function<void()> removeCallback = {});
  static void destroy();  // removes the heart immediately, and calls its callback
};

}  // namespace battle
