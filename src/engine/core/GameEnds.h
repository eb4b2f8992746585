#pragma once
// Cleanup at the end of the game, for everything that isn't owned by a screen. The code that creates such an object
// also registers its cleanup: as a handler in `gameEnds`, or as a function with `atGameEnd`.
#include "base/Handler.h"

namespace core {

inline base::Signal<>& gameEnds() {
  static base::Signal<> signal;
  return signal;
}
// `endGame` calls this function after the handlers of `gameEnds`. The function that was registered last runs first.
// Registering the same function again has no effect.
void atGameEnd(void (*end)());

void endGame();

}  // namespace core
