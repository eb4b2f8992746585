#pragma once
#include <functional>

namespace battle {

// A heart breaks over a dark mask: the player has lost a point of energy. Input is off meanwhile.
class EffectHeartBroken {
 public:
  // While a heart is shown, a second request is dropped together with its callback. The callback also runs when the
  // figure can't be loaded.
  static void show(std::function<void()> removeCallback = {});
  static void destroy();  // ends the effect at once and calls its callback
};

}  // namespace battle
