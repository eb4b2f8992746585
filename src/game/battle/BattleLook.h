#pragma once
// What tells the screens of the kinds of battle apart: a record for each, handed in with its scene. What is left out
// is as in the campaign.
#include "game/scenes/Scenes.h"
#include "rules/battle/Battle.h"

namespace battle {

class GemScene;

// The flower at one end of the lane and the character beside it. -1 stands for those that this player has chosen.
struct Face {
  std::string name;
  int flower = -1, character = -1;
};

struct BattleLook {
  // Called without a battle, it leads back to the menu.
  using Callback = std::function<void(base::Ref<Battle>)>;
  std::function<void(const base::Life&, const scenes::Battle&, Callback)> prepare = {};

  // Runs once the battle is seen, and calls `resume(PauseReason::Start)` when it is ready.
  std::function<void(GemScene&)> begin = {};
  std::function<void(GemScene&, Result)> over = {};  // leads to what follows the battle
  std::function<void(GemScene&)> giveUp = {};        // the player wants to leave
  // The player leaves the battle or ends the program; this may be called twice.
  std::function<void(GemScene&)> ended = {};
  // The battle has a pause menu, and stands still while a question is open.
  bool pauses = true;
  std::vector<Face> faces = {};  // those on the left and on the right; empty when the germs have their gate
};

}  // namespace battle
