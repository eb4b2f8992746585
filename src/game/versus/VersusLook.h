#pragma once
// How versus battles differ from others on the screen: the players' bases, the beginning, and the end.
#include "game/battle/BattleLook.h"

namespace versus {

battle::BattleLook robotLook();
battle::BattleLook versusLook();  // against a player on another device

}  // namespace versus
