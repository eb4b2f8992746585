#pragma once
// Programs that exchange data, such as the packer, the game and its service, must be built with the same key.
#include <string_view>

namespace core {

// The key for encrypting data files and the replies of the game service, and for signing requests to it. `./deb` sets
// the key of a release. The default in `CMakeLists.txt` is for development and tests, and protects nothing.
extern const std::string_view GameKey;

}  // namespace core
