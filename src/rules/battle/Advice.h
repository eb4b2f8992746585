#pragma once
// Advice for the next try, after a defeat in the campaign.
#include "rules/battle/Battle.h"

namespace battle {

enum class Cause { NoMoves, FlowerWilted, TimeUp };
Cause causeOfDefeat(const Battle& battle);

struct Advice {
  std::string text;   // in the player's language; rarely empty
  int research = -1;  // the line of research that the text is about; -1: none
};
// First tells slow players what makes the game easier for them. Then advises research that would have helped, if the
// player can pay for it. Otherwise gives general advice, which varies from one defeat to the next.
Advice adviseAfter(const Battle& battle);

}  // namespace battle
