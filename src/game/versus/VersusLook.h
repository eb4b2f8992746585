#pragma once
// What tells a battle between players from others: whose flowers stand there, how it begins, and what follows it.
#include "game/battle/BattleLook.h"

namespace versus {

battle::BattleLook robotLook();
battle::BattleLook versusLook();  // against somebody on another device

}  // namespace versus
