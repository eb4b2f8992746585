/*
 * Judges daily tasks by today's battle counters and gives out their awards. `isWaiting` joins the
 * test of the counters with the record of taken awards. The queries for screens and the claim
 * inside the deal both go through it, so they follow the same rule.
 */
#include "rules/rewards/DailyAwardsManager.h"

#include <algorithm>

#include "rules/profile/Challenge.h"
#include "rules/profile/Statistics.h"
#include "rules/profile/Versus.h"
#include "rules/rewards/Grant.h"

namespace rewards {

using profile::Challenge, profile::Player, profile::Statistics, profile::Versus;
using tables::DailyAwardsData, tables::DailyAwardsDataManager;

bool DailyAwardsManager::checkDailyAwardsComplete(const DailyAwardsData& task) {
  constexpr int kVersus = 0, kChallenge = 1;
  // The condition type only rules out other tasks. Which counters are read depends on the
  // category.
  if (task.awardsConditionType != AWARDS_CONDITION_TYPE_PVP_SCORE &&
      task.awardsConditionType != AWARDS_CONDITION_TYPE_CHALLENGE_SCORE)
    return false;
  // Both limits must be met: if 3 battles and 500 points are needed, 3 battles with 450 points
  // aren't enough.
  if (task.category == kVersus)
    return Versus::getPVPTodayBattleCount() >= task.extendsParam_1 && Versus::getPVPScoreToday() >= task.extendsParam_2;
  return task.category == kChallenge &&
         Challenge::getVSChallengeCountToday(Challenge::kOfferedMode) >= task.extendsParam_1;
}

static bool isWaiting(const DailyAwardsData& task) {
  return DailyAwardsManager::checkDailyAwardsComplete(task) && !Statistics::isSpecifiedDailyAwardGained(task.ID);
}

bool DailyAwardsManager::isDailyAwardWaiting(int award) {
  // An id that isn't in the table counts as not waiting.
  auto task = DailyAwardsDataManager::DAILY_AWARDS_INFOS_DIC.find(award);
  return task != DailyAwardsDataManager::DAILY_AWARDS_INFOS_DIC.end() && isWaiting(task->second);
}

bool DailyAwardsManager::isAnyDailyAwardsComplete(const std::optional<std::vector<int>>& categories) {
  return std::ranges::any_of(DailyAwardsDataManager::getSpecifiedCategoryDailyAwardsData(categories), isWaiting);
}

bool DailyAwardsManager::isGuidedToFirstAward() {
  // Both counts must be 1, so the hint ends with the second battle or the next day.
  return Player::isOnlineUser() && Versus::getPVPBattleCountTotal() == 1 && Versus::getPVPTodayBattleCount() == 1 &&
         isDailyAwardWaiting(kFirstBattle);
}

void DailyAwardsManager::takeAward(const DailyAwardsData& task, const base::Life& life, std::function<void()> seen) {
  // Check again, since the screen may have been open since yesterday.
  auto claim = [task] {
    if (!isWaiting(task)) return Player::refuse();
    Statistics::setSpecifiedDailyAwardGained(task.ID);
    Statistics::addDailyAwardsGetStatis(task.ID);
  };
  auto taken = [seen](bool given) {
    // `grant` calls `seen` only after showing an award, so a failed deal must call it here.
    if (!given && seen) seen();
  };
  grant(task, {.claim = claim}, life, taken, seen);
}

}  // namespace rewards
