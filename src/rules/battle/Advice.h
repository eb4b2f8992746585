#pragma once
// Advice for the next try, after a defeat in the campaign.
#include "rules/battle/Battle.h"

namespace battle {

enum class Cause { NoMoves, FlowerWilted, TimeUp };
Cause causeOfDefeat(const Battle& battle);

// In the player's language. Research that would have helped comes first, as long as the player can pay for it. All
// other advice comes only once, until there is nothing new to say.
const std::string& adviseAfter(const Battle& battle);

}  // namespace battle
