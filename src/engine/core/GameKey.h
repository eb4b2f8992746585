#pragma once
#include <string_view>

namespace core {

// The key of enciphered data files and of what the game and its service tell each other. A delivery sets its own with
// -DVELBROOK_GAME_KEY=…; the one in CMakeLists.txt protects nothing and serves development and tests.
extern const std::string_view GameKey;

}  // namespace core
