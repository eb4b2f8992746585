#pragma once
// What happened on the board in one battle. Goals are judged by it, and the profile adds it to the player's totals.
#include <map>

namespace battle {

struct StatisticsManager {
  using Counts = std::map<int, int>;  // by gem key, or by the kind of a back board

  int highestCombos = 0;
  Counts cancelled, created, brokenBackBoards;

  int getCancelGemByType(int type) const;  // of all sub-types
  int getCancelBackBoardByType(int type) const { return count(brokenBackBoards, type); }

  static int count(const Counts& counts, int key) {
    auto found = counts.find(key);
    return found == counts.end() ? 0 : found->second;
  }
};

}  // namespace battle
