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

bool isResearched(const AchievementData& medal) {
  return Progress::getTechLevel(medal.extendsParam_1) >= medal.extendsParam_2;
}

bool hasScore(const AchievementData& medal) {
  return profile::Challenge::getVsScore(medal.extendsParam_1) >= medal.extendsParam_2;
}

template <int (*total)()>
bool reaches(const AchievementData& medal) {
  return total() >= medal.extendsParam_1;
}
int totalStars() { return Progress::getTotalBottleStar(Progress::levelInfos()); }

// The events after which conditions are checked.
enum Event { Battle, Research, Recharge, Invitation, VersusRank, NewMedal };
enum Difficulty { AnyMode, MustacheMode };

struct ConditionRow {
  Manager::Condition condition;
  Event event;
  Difficulty difficulty;
  bool (&isMet)(const AchievementData& medal);
};
// Medals with a condition that isn't listed here can't be earned, so the packer refuses them.
constexpr ConditionRow kConditions[] = {
    {Manager::ACHIEVEMENT_CONDITION_TYPE_STAGE_CLEAR, Battle, MustacheMode, isStageCleared},
    {Manager::ACHIEVEMENT_CONDITION_TYPE_MEDICAL_BOTTLE, Battle, MustacheMode, reaches<totalStars>},
    {Manager::ACHIEVEMENT_CONDITION_TYPE_TECH_RESEARCH, Research, MustacheMode, isResearched},
    {Manager::ACHIEVEMENT_CONDITION_TYPE_COMBOS, Battle, MustacheMode, reaches<Statistics::getHighestCombos>},
    {Manager::ACHIEVEMENT_CONDITION_TYPE_CELLS_CANCEL, Battle, MustacheMode,
     reaches<Statistics::getCellsCancelTotalCount>},
    {Manager::ACHIEVEMENT_CONDITION_TYPE_CELLS_GENERATION, Battle, MustacheMode,
     reaches<Statistics::getCellsGenerationTotalCount>},
    {Manager::ACHIEVEMENT_CONDITION_TYPE_INVITE_FRIENDS, Invitation, AnyMode,
     reaches<Statistics::getFriendsInviteTotalCount>},
    {Manager::ACHIEVEMENT_CONDITION_TYPE_ACHIEVEMENT_COMPLETE, NewMedal, AnyMode, areOthersComplete},
    {Manager::ACHIEVEMENT_CONDITION_TYPE_VS_SCORE, Battle, AnyMode, hasScore},
    {Manager::ACHIEVEMENT_CONDITION_TYPE_RECHARGE, Recharge, AnyMode, reaches<Statistics::getElixirRechargeStatis>},
    {Manager::ACHIEVEMENT_CONDITION_TYPE_PVP_LEVEL, VersusRank, AnyMode, reaches<profile::Versus::getPVPScoreLevel>},
};

bool isMustacheMode() { return Player::curDifficultyMode() != Player::PLAYER_DIFFICULTY_MODE_BABY; }

const ConditionRow* rowOf(int condition) {
  auto* row = std::ranges::find(kConditions, condition, &ConditionRow::condition);
  return row == std::end(kConditions) ? nullptr : row;
}

// Adds all medals that this event has earned to `found`, and returns whether there are any. They are recorded in the
// profile only at the end, so that none of them helps to earn another one in the same search.
bool recordEarned(Event event, Manager::Medals& found) {
  // Without a profile, medals can't be recorded, and `checkAfter` would find the same ones forever.
  if (!Player::exists()) return false;
  std::size_t before = found.size();
  for (auto& [type, set] : AchievementDataManager::GAME_ACHIEVEMENT_INFOS_DETAILS_DIC) {
    const ConditionRow* row = rowOf(set.achieveConditionType);
    if (!row || row->event != event || (row->difficulty == MustacheMode && !isMustacheMode())) continue;
    for (const AchievementData& medal : set.achievementDatas)
      if (!Manager::isComplete(type, medal.level) && row->isMet(medal)) found.push_back(medal);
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

// Awards and announces the medals that this event has earned, and then those that are given for having other medals.
// That search is repeated, since each new medal may earn another one.
Manager::Medals checkAfter(Event event) {
  Manager::Medals found;
  recordEarned(event, found);
  while (recordEarned(NewMedal, found));
  for (const AchievementData& medal : found) announce(medal);
  return found;
}

}  // namespace

bool Manager::canBeMet(int condition) { return rowOf(condition); }

Manager::Medals Manager::checkAchievementAfterStageClear() { return checkAfter(Battle); }
// In Baby Mode, research doesn't even lead to the medals that are given for having other medals.
Manager::Medals Manager::checkAchievementAfterTechUpgrade() {
  return isMustacheMode() ? checkAfter(Research) : Medals();
}
Manager::Medals Manager::checkAchievementAfterElixirRecharge() { return checkAfter(Recharge); }
Manager::Medals Manager::checkAchievementAfterFriendsInvite() { return checkAfter(Invitation); }
Manager::Medals Manager::checkAchievementAfterPVPLevelUp() { return checkAfter(VersusRank); }

base::Ref<base::Object> Manager::listen() {
  struct Listener : base::Object {};
  base::Ref<Listener> listener = base::make<Listener>();
  auto listenTo = [&](auto event, Medals (*check)()) {
    core::GlobalEventManager::add(listener.get(), event, {base::Scope::program(), [check] { check(); }});
  };
  listenTo(Player::EVENT_TECH_UPGRADE, checkAchievementAfterTechUpgrade);
  listenTo(kDiamondsBought, checkAchievementAfterElixirRecharge);
  listenTo(profile::Versus::EVENT_PVP_LEVEL_ROSE, checkAchievementAfterPVPLevelUp);
  return listener;
}

}  // namespace rewards
