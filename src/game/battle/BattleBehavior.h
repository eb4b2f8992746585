#pragma once
// How the battle screen behaves in one kind of battle, such as the challenge or versus play. `game/shell/Wiring.cpp`
// passes a record of this type to each `GemScene`. Members that are left out behave as in the campaign.
#include "game/scenes/Scenes.h"
#include "rules/battle/Battle.h"

namespace battle {

class GemScene;

// A player's base: the heart flower and the character beside it. A `flower` of -1 is the one that the player has
// chosen, a `character` of -1 is the usual one.
struct BaseStyle {
  std::string name;
  int flower = -1, character = -1;
};

struct BattleBehavior {
  // Receives the prepared battle, or null if the level can't be played. In that case the player returns to the menu.
  using Callback = std::function<void(base::Ref<Battle>)>;
  std::function<void(const base::Life&, const scenes::Battle&, Callback)> prepare = {};

  // Called when the battle has become visible. The battle is paused until this function, or a callback of it, calls
  // `resume(PauseReason::Start)`.
  std::function<void(GemScene&)> begin = {};
  // Called with the result, instead of showing the campaign's result form.
  std::function<void(GemScene&, Result)> over = {};
  // Called when the player leaves the battle or quits the game, possibly twice.
  std::function<void(GemScene&)> ended = {};
  // Whether the battle has a pause menu. The menu also opens when a question covers the battle, such as after a lost
  // connection.
  bool pauses = true;
  std::vector<BaseStyle> baseStyles = {};  // the bases in versus play, left and right; empty in battles against germs
};

}  // namespace battle
