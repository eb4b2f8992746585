// Test scene "rewards": the menu of a player who has just earned a first medal.
//
//   key A        gives the player the medals for all levels, and some others
//   key D        shows the daily tasks
//   key P        records a versus match and a challenge run, which count for the daily tasks
//   key B        unlocks germs and patients in the Fun Book, and help pages
//   key H        shows the help pages
//   key L        opens a help page, as a lesson does
//   key M        closes the page that L has opened
//   key 0 to 9   shows the calendar of a month in which the player has signed in on this many days
#include "drive/Setup.h"
#include "engine/core/FuncOrderManager.h"
#include "game/rewards/FormDailyAward.h"
#include "game/rewards/FormHelp.h"
#include "game/rewards/FormSignIn.h"
#include "game/scenes/Scenes.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/Challenge.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Statistics.h"
#include "rules/profile/Versus.h"
#include "rules/rewards/AchievementManager.h"
#include "rules/tables/ExcelFileDataManager.h"

namespace {

using profile::Player, profile::Progress, profile::Statistics;
using rewards::AchievementManager;

void winLevels(int levels) {
  constexpr int kPerStage = Progress::kLevelsPerStage;
  for (int i = 0; i < levels; ++i) {
    Progress::openStage(i / kPerStage);
    Progress::setStageLevel(i / kPerStage, i % kPerStage, Progress::kStarsPerLevel, 3);
  }
}

void earnMost() {
  winLevels(Progress::kPlayableLevels);
  Statistics::setHighestCombos(12);
  Statistics::statisCellsCancelAfterBattle({{0, 12000}});
  AchievementManager::checkAchievementAfterStageClear();
  core::FuncOrderManager::recycle();  // discards the popups for these medals
  for (int level = 0; level < 3; ++level)
    for (int type : {10, 11, 20}) Statistics::addAchievementInfo(type * 10000 + level, true);
}

void recordMatches() {
  using profile::Versus;
  Versus::set(Versus::TodayBattleCount, Versus::getPVPTodayBattleCount() + 1);
  Versus::set(Versus::ScoreToday, Versus::getPVPScoreToday() + 10);
  Versus::set(Versus::LastRestoreTime, profile::Calendar::milliseconds());
  profile::Challenge::setVSChallengeResultInfos(0, 500);
}

void unlockPages() {
  for (int unit : {10001, 10002, 10003, 10004, 10005, 10006, 10007, 10013, 10017, 40001})
    Progress::addFunBookBattleUnitInfo(unit);
  for (int patient : {0, 1, 3}) Progress::addFunBookPatientInfo(patient);
  for (int page : {10, 2}) Progress::openHelp(page);
}

void showCalendar(int count) {
  std::set<int> days;
  for (int day = 1; day <= count; ++day) days.insert(day);
  rewards::FormSignIn::show(
      base::make<rewards::SignInMonth>(core::TimeUtil::LocalDate{2031, 4, 11}, std::move(days)), [] {});
}

drive::Setup scene("rewards", [] {
  drive::applySettings();
  drive::onKey('A', earnMost);
  drive::onKey('D', [] { rewards::FormDailyAward::show([] {}); });
  drive::onKey('P', recordMatches);
  drive::onKey('B', unlockPages);
  drive::onKey('H', [] { rewards::FormHelp::show(0); });
  drive::onKey('L', [] { rewards::FormHelp::openGuideFormHelp(9); });
  drive::onKey('M', rewards::FormHelp::closeGuideFormHelp);
  for (int days = 0; days < 10; ++days) drive::onKey(char('0' + days), [days] { showCalendar(days); });
  drive::prepareGame([] {
    tables::ExcelFileDataManager::loadExcelSignInAwardsData();
    Player::open(Player::PLAYER_DIFFICULTY_MODE_MUSTACHE);
    winLevels(5);
    AchievementManager::checkAchievementAfterStageClear();
    scenes::gotoHudMenuMain({});
  });
});

}  // namespace
