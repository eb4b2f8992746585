#pragma once
#include <string_view>

namespace core {

// The key for encrypting data files, and for encrypting and signing messages between the game and its service. Set your
// own key for a release, with `-DVELBROOK_GAME_KEY=…`. The default in `CMakeLists.txt` is for development and tests,
// and protects nothing.
extern const std::string_view GameKey;

}  // namespace core
