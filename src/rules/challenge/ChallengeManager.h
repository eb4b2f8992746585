#pragma once
// The settings of a challenge run: the chosen items, and the bonuses of the player's challenge level. Each run has its
// own copy, in `Battle::run`.
#include <algorithm>
#include <vector>

namespace challenge {

struct ChallengeManager {
  static constexpr int INFINITE_DEFENSE_BASIC_TIME_LIMIT = 150;  // in seconds

  std::vector<int> items = {};                      // ids, such as `ItemConst::CHALLENGE_ITEM_ID_BOMB_GUY`
  int seconds = INFINITE_DEFENSE_BASIC_TIME_LIMIT;  // time limit of the run
  double strengthening = 0;                         // bonus on the stats of the player's soldiers; 0.2 means 20 % more

  bool has(int item) const { return std::ranges::count(items, item) > 0; }
  double challengeItemScoreGainRatio() const;

  // Prepares a run with these items, and with the bonuses of the player's current challenge level.
  static ChallengeManager ofPlayer(std::vector<int> items);

  // The player chooses up to three items for the next run. The profile stores this choice.
  static constexpr std::size_t ITEM_SELECT_COUNT_MAX = 3;
  static bool isChallengeItemSelected(int item);
  static void setChallengeItemSelected(int item, bool selected);
};

}  // namespace challenge
