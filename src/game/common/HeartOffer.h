#pragma once
#include <functional>
#include <string>

namespace common {

// Helps a player who has no hearts left: offers to use a heart bottle from the stock, or to buy one for diamonds. If
// neither is possible, a message says how the player gets the next heart. `refilled` is called when the player has
// hearts again.
void offerHearts(std::function<void()> refilled);
bool canOfferHearts();
std::string nextHeartMessage();  // the message for players who can't be offered any hearts

}  // namespace common
