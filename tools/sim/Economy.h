#pragma once
// What the game gives and takes: somebody who comes each evening for some battles, with an account at a game service of
// its own. Everything goes the way of the game's own rules.
#include <string>
#include <vector>

#include "sim/Player.h"

namespace sim {

struct Purse {
  int gold = 0, diamonds = 0, gifts = 0, items = 0;
  bool operator==(const Purse&) const = default;
};
using Book = std::vector<std::pair<std::string, Purse>>;     // by what brought or took it
inline constexpr const char* kOvernight = "LOST OVERNIGHT";  // what he left and did not find again

Book liveThrough(int days, const Skill& skill, std::uint64_t seed);

// The same as the page on the numbers has it: rows such as "| tasks | 6000 | 120 | 60 | 0 |".
Purse expected(const std::string& page, const std::string& what);

}  // namespace sim
