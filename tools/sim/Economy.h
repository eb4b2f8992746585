#pragma once
// Simulates a player who comes back every evening, and adds up what the game gives and takes. The player has an account
// at a game service in the same process. Only battles of the campaign are played; the results of versus matches and
// challenge runs are made up.
#include <string>
#include <vector>

#include "sim/Player.h"

namespace sim {

struct Purse {
  int gold = 0, diamonds = 0, gifts = 0, items = 0;
  bool operator==(const Purse&) const = default;
};
using Ledger = std::vector<std::pair<std::string, Purse>>;   // sums by their source, such as "tasks" or "shop"
inline constexpr const char* kOvernight = "LOST OVERNIGHT";  // an entry for errors: changes while the player was away

// The gold spent on research before the first win of a level, and the gold that the first wins of all earlier levels
// have brought.
struct Progression {
  std::string level;  // "1-5"
  int research, firstWins;
};

struct Evenings {
  Ledger ledger;
  std::vector<Progression> levels;  // in the order in which they were won
};
Evenings simulateEvenings(int days, const Skill& skill, std::uint64_t seed);

// Returns the sums that content/data/economy.md expects for a source, from rows such as "| tasks | 60 | 12 | 6 | 0 |".
Purse expectedSums(const std::string& page, const std::string& what);

}  // namespace sim
