#pragma once
#include "engine/core/GameEnds.h"

namespace forms {

// A screen that nobody holds but itself, since its pictures are still on their way, ends with the game.
using core::gameEnds;

}  // namespace forms
