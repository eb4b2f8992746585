#pragma once
// Functions that the menu's pages share: cards that slide in, disabled buttons, and the check whether a new player is
// led to the first battle.
#include <functional>
#include <vector>

#include "engine/forms/View.h"

namespace menu {

using Card = base::Ref<platform::Container>;

// Lets the cards slide in from the right, two at a time. `arrived` is called when all have stopped.
void slideIn(const base::Life& life, const std::vector<Card>& cards, std::function<void()> arrived);

// Enables or disables buttons. Disabled buttons are pale.
void enableButtons(platform::DisplayObject& buttons, bool enabled);

// Whether the menu leads the player to the first battle, and nowhere else. It does so until the player has won it, but
// not while there are no hearts for it.
bool isLedToFirstBattle();

}  // namespace menu
