#pragma once
// The key of enciphered data files, shared by the game and by the compiler of its package. A delivery sets
// its own with -DVELBROOK_GAME_KEY='"…"'; this one protects nothing and serves development and tests.
#include <string_view>

#ifndef VELBROOK_GAME_KEY
#define VELBROOK_GAME_KEY "0123456789abcdef0123456789abcdef"
#endif

namespace core {

inline constexpr std::string_view GameKey = VELBROOK_GAME_KEY;

}  // namespace core
