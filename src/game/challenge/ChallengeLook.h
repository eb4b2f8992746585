#pragma once
// What tells a run of the challenge from other battles: clocks on some gems, and an end that always counts.
#include "game/battle/BattleLook.h"

namespace challenge {

battle::BattleLook challengeLook();

}  // namespace challenge
