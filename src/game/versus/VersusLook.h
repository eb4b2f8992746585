#pragma once
// How a battle between players differs from others on the screen: whose flowers stand there, how it begins and ends.
#include "game/battle/BattleLook.h"

namespace versus {

battle::BattleLook robotLook();
battle::BattleLook versusLook();  // against somebody on another device

}  // namespace versus
