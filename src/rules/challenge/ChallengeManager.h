#pragma once
// What a challenge run has in addition to other battles: the items that the player has packed, and the bonuses of the
// player's challenge level. Each run has its own copy, in `Battle::run`.
#include <algorithm>
#include <vector>

namespace challenge {

struct ChallengeManager {
  static constexpr int INFINITE_DEFENSE_BASIC_TIME_LIMIT = 150;  // in seconds

  std::vector<int> items = {};  // ItemConst::CHALLENGE_ITEM_…
  int seconds = INFINITE_DEFENSE_BASIC_TIME_LIMIT;
  double strengthening = 0;  // bonus on the stats of the player's soldiers; 0.2 means 20 % more

  bool has(int item) const { return std::ranges::count(items, item) > 0; }
  double challengeItemScoreGainRatio() const;

  // Includes the bonuses of the challenge level that the player has now.
  static ChallengeManager ofPlayer(std::vector<int> items);

  // The items that the player has chosen for the next run. The profile keeps the choice.
  static constexpr std::size_t ITEM_SELECT_COUNT_MAX = 3;
  static bool isChallengeItemSelected(int item);
  static void setChallengeItemSelected(int item, bool selected);
};

}  // namespace challenge
