#pragma once
// How a run of the challenge differs from other battles: some gems have clocks, and the run counts even if the player
// gives up.
#include "game/battle/BattleLook.h"

namespace challenge {

battle::BattleLook challengeLook();

}  // namespace challenge
