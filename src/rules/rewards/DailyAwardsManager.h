#pragma once
// The tasks of the day: which are done, and whose award waits. No event tells of a change: a screen that shows them
// asks again.
#include <functional>
#include <optional>

#include "base/Scope.h"
#include "rules/tables/DailyAwardsDataManager.h"

namespace rewards {

struct DailyAwardsManager {
  static constexpr int AWARDS_CONDITION_TYPE_PVP_SCORE = 1, AWARDS_CONDITION_TYPE_CHALLENGE_SCORE = 2;
  static constexpr int kFirstBattle = 0;  // the task that a new player is led to

  // The task is done, whether its award has been taken or not.
  static bool checkDailyAwardsComplete(const tables::DailyAwardsData& task);
  // The task is done and its award hasn't been taken.
  static bool isDailyAwardWaiting(int award);
  static bool isAnyDailyAwardsComplete(const std::optional<std::vector<int>>& categories = {});
  // After his first versus battle a signed-in player is led to its award.
  static bool isPlayerLed();

  // `seen` once the player has it and has been shown all of it.
  static void gain(const tables::DailyAwardsData& task, const base::Life& life, std::function<void()> seen);
};

}  // namespace rewards
