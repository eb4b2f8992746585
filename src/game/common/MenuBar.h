#pragma once
// Positions of the buttons at the bottom of the menu. Items that the player gains fly to the shop's button.
#include <string>

namespace common {

// The distance of a button from its place in the drawing, to the right. If the operator has enabled the settings
// button, it is at the right end, and all others move one place to the left.
double menuButtonShift(const std::string& button);

}  // namespace common
