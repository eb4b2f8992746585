#pragma once
// Shows players that losing a battle, or leaving it, has a price.
#include <functional>

namespace battle {

// Shows that the player has lost a heart: it breaks over the dimmed screen. Input is off meanwhile.
class EffectHeartBroken {
 public:
  // Does nothing while a heart is already shown; `removeCallback` is then never called. If the animation can't be
  // loaded, `removeCallback` is called immediately.
  static void show(std::function<void()> removeCallback = {});
  static void destroy();  // removes the heart immediately, and calls its callback
};

}  // namespace battle
