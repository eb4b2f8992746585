#pragma once
// The daily tasks: which of them are done, and which awards can be collected. No event reports changes, so screens must
// call these functions again to stay up to date.
#include <functional>
#include <optional>

#include "base/Scope.h"
#include "rules/tables/DailyAwardsDataManager.h"

namespace rewards {

struct DailyAwardsManager {
  static constexpr int AWARDS_CONDITION_TYPE_PVP_SCORE = 1, AWARDS_CONDITION_TYPE_CHALLENGE_SCORE = 2;
  static constexpr int kFirstBattle = 0;  // the task of fighting a first versus battle

  // The task is done, whether its award has been taken or not.
  static bool checkDailyAwardsComplete(const tables::DailyAwardsData& task);
  // The task is done and its award hasn't been taken.
  static bool isDailyAwardWaiting(int award);
  static bool isAnyDailyAwardsComplete(const std::optional<std::vector<int>>& categories = {});
  // Whether a hand should lead the player to the award for the first versus battle. Guests never see it.
  static bool isGuidedToFirstAward();

  // Gives the award for a task. `seen` is called once the player has seen all of it, or if the award can't be given.
  static void takeAward(const tables::DailyAwardsData& task, const base::Life& life, std::function<void()> seen);
};

}  // namespace rewards
