#pragma once
// For screens that start a battle, since each battle needs a heart.
#include <functional>
#include <string>

namespace shop {

// Helps a player who has no hearts left: offers to use a heart bottle from the stock, or to buy one for diamonds. If
// neither is possible, a message says how the player gets the next heart. `refilled` is called when the player has
// hearts again.
void offerHearts(const std::function<void()>& refilled);
bool canOfferHearts();
std::string nextHeartMessage();  // the message for players who can't be offered any hearts

// Asks players who want more hearts whether to use a heart bottle, or to buy one.
void useEnergyBottleWithConfirmBottleCount();

}  // namespace shop
