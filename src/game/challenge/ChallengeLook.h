#pragma once
// What tells a run of the challenge from other battles: clocks on some gems, and an end that always counts.
#include "game/battle/BattleLook.h"

namespace challenge {

battleview::BattleLook challengeLook();

}  // namespace challenge
