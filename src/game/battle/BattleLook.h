#pragma once
// What tells the screens of the kinds of battle apart: a record for each, handed in with its scene. What is left out
// is as in the campaign.
#include "game/scenes/Scenes.h"
#include "rules/battle/Battle.h"

namespace battle {

class GemScene;

// Whose flower stands at an end of the lane, and who beside it. -1: as this player has chosen.
struct Face {
  std::string name;
  int flower = -1, character = -1;
};

struct BattleLook {
  using Prepared = std::function<void(base::Ref<battle::Battle>)>;  // none: back to the menu
  std::function<void(const base::Life&, const scenes::Battle&, Prepared)> prepare = {};

  std::function<void(GemScene&)> begin = {};                 // once it is seen; calls `resume(Hold::Start)` when ready
  std::function<void(GemScene&, battle::Result)> over = {};  // leads to what follows the battle
  std::function<void(GemScene&)> giveUp = {};                // the player wants to leave
  std::function<void(GemScene&)> ended = {};                 // he leaves it, or the program; perhaps told twice
  bool pauses = true;                                        // has a pause menu, and stands under questions
  std::vector<Face> faces = {};                              // on the left and on the right; none: the germs' gate
};

}  // namespace battle
