#pragma once
// For screens that start a battle, since each battle needs a heart.
#include <functional>

namespace shop {

// Helps a player who has no hearts left: offers to use a heart bottle from the stock, or to buy one for diamonds. If
// neither is possible, a message says how the player gets the next heart. `refilled` is called when the player has
// hearts again.
void offerHearts(const std::function<void()>& refilled);

// Asks players who want more hearts whether to use a heart bottle, or to buy one.
void useEnergyBottleWithConfirmBottleCount();

}  // namespace shop
