#pragma once
// How the cards of the menu's pages slide in, and how a locked card answers a tap.
#include <functional>
#include <vector>

#include "engine/forms/View.h"

namespace menu {

using Card = base::Ref<platform::Container>;

// The cards slide in from the right, two by two. `arrived` is called once all have stopped.
void slideIn(const base::Life& life, const std::vector<Card>& cards, std::function<void()> arrived);

// What a tap on a locked card does: this sound is heard, and the padlock shakes.
constexpr const char* kLockedSound = "bgs_locked";
void shakeLock(platform::DisplayObject& lock);

// Switches buttons on or off. Those that are off fade.
void switchButtons(platform::DisplayObject& buttons, bool able);

}  // namespace menu
