#pragma once
#include <string_view>

namespace core {

// The key for encrypting data files and the replies of the game service, and for signing requests to it. Set your own
// key for a release, with `-DVELBROOK_GAME_KEY=…`. The default in `CMakeLists.txt` is for development and tests, and
// protects nothing.
extern const std::string_view GameKey;

}  // namespace core
