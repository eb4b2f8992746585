// The command "veteran" gives the current player a profile as after months of play, with everything won and bought.
#include "drive/Setup.h"
#include "rules/battle/Career.h"
#include "rules/profile/Challenge.h"
#include "rules/profile/Items.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Statistics.h"
#include "rules/profile/Versus.h"
#include "rules/tables/AchievementDataManager.h"
#include "rules/tables/ItemPropertyManager.h"

namespace {

using profile::Challenge, profile::Items, profile::Player, profile::Progress, profile::Statistics, profile::Versus;

// Wins each level three times with full stars. The wins go through PlayerCareer, as single
// results, and not straight into the profile.
void winAll() {
  auto career = base::make<battle::PlayerCareer>();
  for (int stage = 0; stage < Progress::kPlayableStages; ++stage)
    for (int level = 0; level < Progress::kLevelsPerStage; ++level)
      for (int wins = 0; wins < 3; ++wins) career->saveWin(stage, level, Progress::kStarsPerLevel, 0);
  // The index counts from zero, so the last playable stage is the number of stages minus one.
  Progress::setStageOpenIndex(Progress::kPlayableStages - 1);
  for (const char* known :
       {"research0", "research3", "research8", "versusGuide", "challengeGuide", "hpGuide", "mpGuide"})
    Progress::setFlag(known);
}

void researchAll() {
  // Not a plain range: 8 and 10007 are left out, so a loop from the first to the last number would
  // set other lines as well.
  for (int line : {0, 1, 2, 3, 4, 5, 6, 7, 9, 10, 10000, 10001, 10002, 10003, 10004, 10005, 10006, 10008})
    Progress::setTechLevel(line, 9);
}

// Copies the won levels and the research from the current difficulty mode to the other one.
void copyToOtherMode() {
  // The modes are numbered 0 and 1, so the subtraction gives the other one. Each record is
  // replaced as a whole, and what the other mode had in it is lost.
  int other = 1 - Player::curDifficultyMode();
  for (int key : {Player::STORAGE_KEY_TYPE_LEVELINFOS, Player::STORAGE_KEY_TYPE_TECHINFOS})
    Player::change(
        Player::modeKey(key, other), [&](base::Value& record) { record = Player::record(Player::modeKey(key)); });
}

// Runs after copyToOtherMode(), which carries over just the level and research records, so nothing
// set here is copied by it.
void collectAll() {
  for (auto& [id, item] : tables::ItemPropertyManager::ITEM_PROPERTY_DICT) Items::addItem(id, 250);
  // A medal's number is made of its type and level: type 3 with level 2 gives 30002. The levels
  // must stay below 10000, or numbers of different types would collide.
  for (auto& [type, set] : tables::AchievementDataManager::GAME_ACHIEVEMENT_INFOS_DETAILS_DIC)
    for (const auto& medal : set.achievementDatas) Statistics::addAchievementInfo(type * 10000 + medal.level, true);
  for (int friendId = 1; friendId <= 200; ++friendId) Statistics::addInvitedFriend(friendId);
  for (int unit = 10000; unit < 10100; ++unit) Progress::addFunBookBattleUnitInfo(unit);
  for (int unit = 40000; unit < 40100; ++unit) Progress::addFunBookBattleUnitInfo(unit);
  for (int patient = 0; patient < Progress::kPlayablePatients; ++patient) Progress::addFunBookPatientInfo(patient);
  for (int page = 0; page < 40; ++page) Progress::openHelp(page);
  Statistics::setHighestCombos(23);
  Statistics::statisCellsCancelAfterBattle({{0, 345678}});
  Statistics::statisCellsGenerationAfterBattle({{0, 23456}});
  Player::setGold(23456789);
  Player::setDiamond(9876);
  Player::setGifts(300);
}

// The figures have to agree with each other: 700 wins, 500 losses and 34 draws make the 1234
// battles, the week's score is below the total, and no streak is longer than the number of wins or
// losses. Change them together.
void fightAll() {
  Challenge::setVSChallengeIsOpen(0);
  Challenge::setVSChallengeLevel(14);
  Challenge::setVSChallengeExp(45678);
  Challenge::setVSChallengeResultInfos(0, 8765432);
  Challenge::set(0, Challenge::CountTotal, 321);
  Versus::set(Versus::ScoreTotal, 12345);
  Versus::set(Versus::ScoreWeek, 1234);
  Versus::setPVPScoreLevel(34);
  Versus::set(Versus::BattleCountTotal, 1234);
  Versus::set(Versus::WinCountTotal, 700);
  Versus::set(Versus::LoseCountTotal, 500);
  Versus::set(Versus::DrawCountTotal, 34);
  Versus::set(Versus::WinningStreakHighest, 123);
  Versus::set(Versus::LosingStreakHighest, 12);
}

drive::Command veteran("veteran", [](drive::ScriptRunner&, const std::vector<std::string>&) {
  // Needs a name, although nothing refers to it: a temporary would end on this line, while this
  // one spans all writes up to the return.
  platform::Store::BatchWrite batch;
  winAll();
  researchAll();
  // Has to follow winAll() and researchAll(), or it would copy the levels and research from before
  // them.
  copyToOtherMode();
  collectAll();
  fightAll();
  return true;
});

}  // namespace
