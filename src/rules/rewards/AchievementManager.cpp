#include "rules/rewards/AchievementManager.h"

#include <algorithm>

#include "base/Log.h"
#include "engine/core/FuncOrderManager.h"
#include "engine/core/GlobalEventManager.h"
#include "rules/profile/Challenge.h"
#include "rules/profile/ExternalServices.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Statistics.h"
#include "rules/profile/Ui.h"
#include "rules/profile/Versus.h"

namespace rewards {

using core::FuncOrderManager;
using profile::Player, profile::Progress, profile::Statistics;
using tables::AchievementData, tables::AchievementDataManager;
using Manager = AchievementManager;

bool Manager::isComplete(int type, int level) {
  return Statistics::isAchievementCompleted(getAchievementStorageKey(type, level));
}

namespace {

bool isStageCleared(const AchievementData& medal) {
  auto level = Progress::getStageLevelInfo(medal.extendsParam_1, medal.extendsParam_2);
  return level && level->second >= medal.extendsParam_3;
}

bool areOthersComplete(const AchievementData& medal) {
  std::vector<tables::ItemPair> others;  // `ID` is a medal's type, `count` its level
  tables::assign(others, medal.extendsParam_Str);
  return std::ranges::all_of(others, [](auto& other) { return Manager::isComplete(other.ID, other.count); });
}

template <int (*total)()>
bool reaches(const AchievementData& medal) {
  return total() >= medal.extendsParam_1;
}
int totalStars() { return Progress::getTotalBottleStar(Progress::levelInfos()); }

// The test of each `Condition`, by its number. Null: the condition can't be met.
constexpr bool (*kTests[])(const AchievementData& medal) = {
    nullptr,
    isStageCleared,
    reaches<totalStars>,
    [](const AchievementData& medal) { return Progress::getTechLevel(medal.extendsParam_1) >= medal.extendsParam_2; },
    reaches<Statistics::getHighestCombos>,
    reaches<Statistics::getCellsCancelTotalCount>,
    reaches<Statistics::getCellsGenerationTotalCount>,
    reaches<Statistics::getFriendsInviteTotalCount>,
    areOthersComplete,
    [](const AchievementData& medal) {
      return profile::Challenge::getVsScore(medal.extendsParam_1) >= medal.extendsParam_2;
    },
    reaches<Statistics::getElixirRechargeStatis>,
    nullptr,
    reaches<profile::Versus::getPVPScoreLevel>,
};

// Adds all newly earned medals with these conditions to `found`, and returns whether there are any. They are recorded
// in the profile only at the end, so that none of them helps to earn another one in the same search.
bool recordEarned(std::initializer_list<int> conditions, Manager::Medals& found) {
  // Without a profile, medals can't be recorded, and `awardAll` would find the same ones forever.
  if (!Player::exists()) return false;
  std::size_t before = found.size();
  for (auto& [type, set] : AchievementDataManager::GAME_ACHIEVEMENT_INFOS_DETAILS_DIC) {
    if (!std::ranges::count(conditions, set.achieveConditionType)) continue;
    for (const AchievementData& medal : set.achievementDatas)
      if (!Manager::isComplete(type, medal.level) && kTests[set.achieveConditionType](medal)) found.push_back(medal);
  }
  for (std::size_t i = before; i < found.size(); ++i)
    Statistics::addAchievementInfo(Manager::getAchievementStorageKey(found[i].type, found[i].level), false);
  return found.size() > before;
}

void announce(const AchievementData& medal) {
  FuncOrderManager::push([medal](const FuncOrderManager::Next& next) {
    if (profile::ui().medal) profile::ui().medal(medal, next);
  });
  profile::externalServices().statis->submitAchievement(medal.type, medal.level);
  base::log("new medal: {} {}, {}", medal.name, medal.level, medal.description);
}

// Adds the medals that are given for having other medals, and announces all medals in `found`. The search is repeated,
// since each new medal may earn another one.
Manager::Medals awardAll(Manager::Medals found) {
  while (recordEarned({Manager::ACHIEVEMENT_CONDITION_TYPE_ACHIEVEMENT_COMPLETE}, found));
  for (const AchievementData& medal : found) announce(medal);
  return found;
}

Manager::Medals checkInAnyMode(Manager::Condition condition) {
  Manager::Medals found;
  recordEarned({condition}, found);
  return awardAll(std::move(found));
}

bool isMustacheMode() { return Player::curDifficultyMode() != Player::PLAYER_DIFFICULTY_MODE_BABY; }

}  // namespace

bool Manager::canBeMet(int condition) {
  return condition >= 0 && condition < int(std::size(kTests)) && kTests[condition];
}

// Also awards medals for earlier progress, since a new version of the game may have added medals.
Manager::Medals Manager::checkAchievementAfterStageClear() {
  Medals found;
  if (isMustacheMode())
    recordEarned(
        {ACHIEVEMENT_CONDITION_TYPE_STAGE_CLEAR, ACHIEVEMENT_CONDITION_TYPE_MEDICAL_BOTTLE,
         ACHIEVEMENT_CONDITION_TYPE_TECH_RESEARCH, ACHIEVEMENT_CONDITION_TYPE_COMBOS,
         ACHIEVEMENT_CONDITION_TYPE_CELLS_CANCEL, ACHIEVEMENT_CONDITION_TYPE_CELLS_GENERATION},
        found);
  recordEarned(
      {ACHIEVEMENT_CONDITION_TYPE_VS_SCORE, ACHIEVEMENT_CONDITION_TYPE_INVITE_FRIENDS,
       ACHIEVEMENT_CONDITION_TYPE_PVP_LEVEL},
      found);
  return awardAll(std::move(found));
}
Manager::Medals Manager::checkAchievementAfterTechUpgrade() {
  return isMustacheMode() ? checkInAnyMode(ACHIEVEMENT_CONDITION_TYPE_TECH_RESEARCH) : Medals();
}
Manager::Medals Manager::checkAchievementAfterElixirRecharge() {
  return checkInAnyMode(ACHIEVEMENT_CONDITION_TYPE_RECHARGE);
}
Manager::Medals Manager::checkAchievementAfterFriendsInvite() {
  return checkInAnyMode(ACHIEVEMENT_CONDITION_TYPE_INVITE_FRIENDS);
}
Manager::Medals Manager::checkAchievementAfterPVPLevelUp() {
  return checkInAnyMode(ACHIEVEMENT_CONDITION_TYPE_PVP_LEVEL);
}

base::Ref<base::Object> Manager::listen() {
  struct Listener : base::Object {};
  base::Ref<Listener> listener = base::make<Listener>();
  auto checkAfter = [&](auto event, Medals (*check)()) {
    core::GlobalEventManager::add(listener.get(), event, {base::Scope::program(), [check] { check(); }});
  };
  checkAfter(Player::EVENT_TECH_UPGRADE, checkAchievementAfterTechUpgrade);
  checkAfter(kDiamondsBought, checkAchievementAfterElixirRecharge);
  checkAfter(profile::Versus::EVENT_PVP_LEVEL_ROSE, checkAchievementAfterPVPLevelUp);
  return listener;
}

bool Manager::isAnyAwardWaiting() {
  for (auto& [type, set] : AchievementDataManager::GAME_ACHIEVEMENT_INFOS_DETAILS_DIC)
    for (const AchievementData& medal : set.achievementDatas)
      if (int key = getAchievementStorageKey(type, medal.level);
          Statistics::isAchievementCompleted(key) && !Statistics::isAchievementAwardGotten(key))
        return true;
  return false;
}

}  // namespace rewards
