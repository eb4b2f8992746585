#pragma once
// Things that outlive any one screen end with the game. They register for it where they are made: an object with a
// handler in `gameEnds`, anything else with a function.
#include "base/Handler.h"

namespace core {

inline base::Signal<>& gameEnds() {
  static base::Signal<> signal;
  return signal;
}
// Runs `end` after all handlers of `gameEnds`, the newest function first, and only once however often it is given.
void atGameEnd(void (*end)());

void endGame();

}  // namespace core
