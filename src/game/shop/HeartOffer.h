#pragma once
// For screens that start a battle, since each battle needs a heart.
#include <functional>

namespace shop {

// Asks players who have no hearts left whether to use a heart bottle from their stock, or to buy one for diamonds.
// `refilled` is called when they have hearts again.
void offerHearts(const std::function<void()>& refilled);

// Asks players who want more hearts whether to use a heart bottle, or to buy one.
void useEnergyBottleWithConfirmBottleCount();

}  // namespace shop
