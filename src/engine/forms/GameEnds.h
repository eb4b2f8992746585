#pragma once
#include "base/Handler.h"

namespace forms {

// Sent when the game ends. A screen that nobody holds but itself, since its pictures are still on their way, ends with
// it.
inline base::Signal<>& gameEnds() {
  static base::Signal<> signal;
  return signal;
}

}  // namespace forms
