#pragma once
// How a run of the challenge differs from other battles: some gems have clocks, and the result is a score.
#include "game/battle/BattleBehavior.h"

namespace challenge {

battle::BattleBehavior challengeBehavior();

}  // namespace challenge
