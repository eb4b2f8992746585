#pragma once
// What outlives any one screen ends with the game, and says so where it is made: an object with a handler, what stands
// for itself with a function.
#include "base/Handler.h"

namespace core {

inline base::Signal<>& gameEnds() {
  static base::Signal<> signal;
  return signal;
}
void atGameEnd(void (*end)());  // after all of the above, the newest first; once, however often it is asked for

void endGame();

}  // namespace core
