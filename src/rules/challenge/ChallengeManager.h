#pragma once
// What one run of the challenge has beyond other battles: the things that were packed, and what the player's challenge
// level adds. The battle owns it, so it ends with the run.
#include <algorithm>
#include <vector>

namespace challenge {

struct ChallengeManager {
  static constexpr int INFINITE_DEFENSE_BASIC_TIME_LIMIT = 150;  // s

  std::vector<int> items = {};  // ItemConst::CHALLENGE_ITEM_…
  int seconds = INFINITE_DEFENSE_BASIC_TIME_LIMIT;
  double strengthening = 0;  // of the player's soldiers; 0.2: a fifth

  bool has(int item) const { return std::ranges::count(items, item) > 0; }
  double challengeItemScoreGainRatio() const;

  // With the level that the player has.
  static ChallengeManager ofPlayer(std::vector<int> items);

  // The things that he has chosen for the next run; they stay chosen.
  static constexpr std::size_t ITEM_SELECT_COUNT_MAX = 3;
  static bool isChallengeItemSelected(int item);
  static void setChallengeItemSelected(int item, bool selected);
};

}  // namespace challenge
