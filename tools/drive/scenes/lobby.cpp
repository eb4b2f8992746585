// Test scene "lobby": the versus lobby, for a player who is logged in and has some costumes.
//
//   key O         an opponent is found
//   key W, L, D   the player returns from a match that was won, lost or drawn
//   key N         the player has never fought a versus match
#include "Account.h"
#include "drive/Setup.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/FuncOrderManager.h"
#include "engine/core/GameEnds.h"
#include "engine/core/GlobalEventManager.h"
#include "game/scenes/Services.h"
#include "game/versus/Contestant.h"
#include "game/versus/PVPRoomConnectionManager.h"
#include "rules/profile/Items.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Versus.h"
#include "rules/tables/PVPLevelDataManager.h"

namespace {

using base::Value;
using profile::Player, profile::Versus;
using Rooms = versus::PVPRoomConnectionManager;

// `result` is 0 if the player has won, 1 after a defeat, and 2 after a draw.
Value roomInfo(int result, int reward) {
  constexpr int kOpponentResults[] = {1, 0, 2};
  Value rival = versus::newPVPPlayerData();
  for (const auto& [key, value] :
       {std::pair<const char*, Value>{"userID", "78"},
        {"nickName", "Princess Lu"},
        {"pvpCharacterShowID", 11102},
        {"pvpSceneShowID", 10007},
        {"pvpScoreTotalRank", 977}})
    rival.set(key, value);
  return Value::record(
      {{"Players",
        Value::list(
            {Value::record({{"JoinData", versus::newPVPPlayerData()}, {"IsWinner", result}, {"RewardScore", reward}}),
             Value::record({{"JoinData", rival}, {"IsWinner", kOpponentResults[result]}})})}});
}

void findOpponent() { core::GlobalEventManager::dispatchEvent(Rooms::NOTIFY_ENTER_BATTLE_PREPARE, roomInfo(0, 0)); }

void returnFromMatch(int result, int reward) {
  Rooms::getInstance().setBattleResult(roomInfo(result, reward));
  core::FuncOrderManager::recycle();  // discards the popups for new medals
  scenes::services().openPage(scenes::Page::Versus, 1);
}

int experienceFor(int level) { return tables::PVPLevelDataManager::PVP_STAGE_LEVEL_DATA_DICT.at(level).needExperience; }

void forgetMatches() {
  profile::Progress::openStage(1);
  Versus::set(Versus::BattleCountTotal, 0);
  scenes::services().openPage(scenes::Page::Versus, -1);
}

drive::Setup scene("lobby", [] {
  config::ConfigDynamic::PROMOTION_APPEAR_INTERVAL_COUNT = -1;
  drive::onKey('O', findOpponent);
  drive::onKey('N', forgetMatches);
  drive::onKey('W', [] { returnFromMatch(0, 15); });
  drive::onKey('L', [] { returnFromMatch(1, 5); });
  drive::onKey('D', [] { returnFromMatch(2, 8); });
  drive::prepareGame([] {
    Player::onlineUserData = base::make<Account>();
    Player::open(Player::PLAYER_DIFFICULTY_MODE_BABY, "anna");
    core::atGameEnd([] { Player::onlineUserData = nullptr; });
    profile::Progress::openStageLevel(0, 1);
    for (int show : {10001, 10007, 11001, 11102, 11204, 12002, 12003}) profile::Items::addItem(show, 1);
    for (int item : {0, 9, 10, 11, 12}) profile::Items::addItem(item, 5);
    Versus::set(Versus::ScoreTotal, experienceFor(12) - 10);
    Versus::set(Versus::BattleCountTotal, 112);
    Versus::set(Versus::ScoreWeek, 345);
    Versus::set(Versus::ScoreTotalRank, 1284);
    Versus::setPVPScoreLevel(11);
    scenes::gotoHudMenuMain({.page = scenes::Page::Versus});
  });
});

}  // namespace
