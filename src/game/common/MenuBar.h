#pragma once
// Where the menu's lower buttons stand, for the menu itself and for what flies there.
#include <string>

namespace common {

// How far a button stands from its place in the drawing: settings, which an operator may leave out, stand at the right
// end, and the others make room.
double menuButtonShift(const std::string& button);

}  // namespace common
