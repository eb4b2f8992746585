#pragma once
// Counts what has been cleared and created on the board in one battle. The level's goals are checked against these
// numbers. It also measures how fast the player is. Outside Baby Mode and versus play, the profile adds the numbers of
// gems to the player's totals.
#include <map>

namespace battle {

struct StatisticsManager {
  using Counts = std::map<int, int>;  // by `ModelGem::getGemKey`, or by kind of back board

  int highestCombos = 0;
  Counts cancelled, created, brokenBackBoards;
  // How long the board has waited for the player's next swap, in ms, and the number of turns. Time and turns in which a
  // part of the battle is paused, as in lessons, don't count.
  int thinkingTime = 0, turns = 0;

  int getCancelGemByType(int type) const;  // plain and special gems of this color
  int getCancelBackBoardByType(int type) const { return count(brokenBackBoards, type); }

  static int count(const Counts& counts, int key) {
    auto found = counts.find(key);
    return found == counts.end() ? 0 : found->second;
  }
};

}  // namespace battle
