#pragma once
// How versus battles differ from others on the screen: the players' bases, the beginning, and the end.
#include "game/battle/BattleBehavior.h"

namespace versus {

battle::BattleBehavior robotBehavior();
battle::BattleBehavior versusBehavior();  // against a player on another device

}  // namespace versus
