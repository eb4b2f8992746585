/*
 * Stands in for a real room when the opponent is a computer: it builds the info of a room with two
 * players and, after the battle, adds verdicts and rewards. A name has to arrive first, through
 * `randomRobotNameFromServer`, because `createRobotRoomInfo` refuses to work without one. The info
 * is kept in `battleResultRoomInfo` of the connection manager, where `setResult` finds it again.
 * The single instance is dropped when the player leaves or the game ends, and the next
 * `getInstance` makes a new one.
 */
#include "game/versus/PVPRobotManager.h"

#include <algorithm>

#include "base/Numbers.h"
#include "engine/core/GameEnds.h"
#include "engine/core/MathUtil.h"
#include "game/scenes/Scenes.h"
#include "game/social/OtherPlayers.h"
#include "game/versus/PVPRoomConnectionManager.h"
#include "rules/profile/Codes.h"
#include "rules/profile/Versus.h"
#include "rules/tables/ItemPropertyManager.h"

namespace versus {

using base::Value;
using core::MathUtil::getRandomIntByRange;
using profile::ItemConst, profile::Player, profile::Versus;
using Rooms = PVPRoomConnectionManager;

static base::Ref<PVPRobotManager> instance;
static void destroyInstance() { instance = nullptr; }

PVPRobotManager& PVPRobotManager::getInstance() {
  if (!instance) {
    instance = base::make<PVPRobotManager>();
    core::atGameEnd(&destroyInstance);
  }
  return *instance;
}

void PVPRobotManager::onCreate() {
  Object::onCreate();
  scenes::playerLeft().add({scope_, &destroyInstance});
}

// --- a name ---

void PVPRobotManager::randomRobotNameFromServer() {
  constexpr int kAttempts = 5;
  // The old name goes first, so `createRobotRoomInfo` returns false until a new one has arrived.
  randomRobotName_.clear();
  if (Player::account()) requestName(kAttempts);
}

// A failed reply, an empty name and the player's own name each use up one attempt, and the next
// request starts only after that reply. When none are left, the name stays empty.
void PVPRobotManager::requestName(int attempts) {
  if (attempts == 0) return;
  auto handleReply = [this, attempts](int code, const Value& reply) {
    std::string name = social::shownName(reply["account_info"]["nickname"].text(), "");
    if (code <= 0 || name.empty() || name == Player::getOnlineNickName()) return requestName(attempts - 1);
    randomRobotName_ = name;
  };
  online::Client::getInstance().getAccountRand({scope_, handleReply});
}

// --- costumes and record ---

namespace {

int randomShow(int kind, int fallback) {
  constexpr int kInCatalog = 2;
  auto shows = tables::ItemPropertyManager::getSpecifiedTypeItems(ItemConst::ITEM_TYPE_CELL_SHOW, kind, -1, kInCatalog);
  // An empty list has no valid index, so the fallback is used instead.
  return shows.empty() ? fallback : shows[std::size_t(core::MathUtil::getRandomInt(int(shows.size())))].ID;
}

int randomLevel() {
  constexpr int kMaxDifference = 3, kHighestLevel = 34;
  int own = std::clamp(Versus::getPVPScoreLevel(), 0, kHighestLevel);
  // The upper bound is exclusive, hence the 1. An own level of 33 gives 30 to 34, and an own level
  // of 1 gives 0 to 4.
  return getRandomIntByRange(std::max(own - kMaxDifference, 0), std::min(own + kMaxDifference, kHighestLevel) + 1);
}

int randomRank() {
  constexpr int kMaxDifference = 100, kLowRank = 100000;
  int own = Versus::getPVPScoreTotalRank();
  // A rank of 250 gives 150 to 350. Without a positive rank, the robot gets one from 100000 to
  // 199999. The saturating sum keeps a huge rank from overflowing.
  return own > 0 ? getRandomIntByRange(std::max(own - kMaxDifference, 0), base::addSaturating(own, kMaxDifference + 1))
                 : getRandomIntByRange(kLowRank, 2 * kLowRank);
}

Value robotData(const std::string& name) {
  constexpr int kLongestStreak = 3;
  // From 0 to 3. It counts as wins or losses with equal chance, and the other streak is 0, since a
  // player can't have both.
  int streak = getRandomIntByRange(0, kLongestStreak + 1);
  bool isWinning = core::MathUtil::tenThousandsRandomProbability(5000);
  return Value::record(
      {{"userID", PVPRobotManager::PVP_ROBOT_USER_ID},
       {"nickName", name},
       {"pvpSceneShowID", randomShow(ItemConst::ITEM_SUBTYPE_CELL_SHOW_SCENE, Versus::PVP_DEFAULT_SCENE_SHOW_ID)},
       {"pvpCharacterShowID",
        randomShow(ItemConst::ITEM_SUBTYPE_CELL_SHOW_CHARACTER, Versus::PVP_DEFAULT_CHARACTER_SHOW_MALE_ID)},
       {"pvpBaseShowID", randomShow(ItemConst::ITEM_SUBTYPE_CELL_SHOW_FLOWER, Versus::PVP_DEFAULT_FLOWER_SHOW_ID)},
       {"pvpScoreLevel", randomLevel()},
       {"pvpWinningStreakCurrent", isWinning ? streak : 0},
       {"pvpLosingStreakCurrent", isWinning ? 0 : streak},
       {"pvpScoreTotalRank", randomRank()}});
}

Value playerEntry(const Value& joinData, bool isHost) {
  // Only the host's ID carries an account: "[Ann]_42" for a player with the id 42, but "[Bob]_0"
  // for the robot.
  std::string account = isHost ? joinData["userID"].text() : "0";
  return Value::record(
      {{"BattleProcessDeadUnitInfos", Value::list()},
       {"BattleProcessUnitInfos", Value::list()},
       {"CancelSoldierInfos", Value::list()},
       {"ID", "[" + joinData["nickName"].text() + "]_" + account},
       {"InRoomID", 1},
       {"IPAddress", "127.0.0.1"},
       {"IsHost", isHost},
       {"IsPrepared", true},
       {"IsWinner", 0},
       {"RewardScore", 0},
       {"JoinData", joinData}});
}

}  // namespace

bool PVPRobotManager::createRobotRoomInfo() {
  if (!Player::onlineUserData || randomRobotName_.empty()) return false;
  Value room = newPVPRoomData();
  room.set("state", "0");
  Rooms::getInstance().battleResultRoomInfo = Value::record(
      {{"BattleState", 0},
       {"RoomData", room},
       {"Players",
        Value::list({playerEntry(newPVPPlayerData(), true), playerEntry(robotData(randomRobotName_), false)})}});
  return true;
}

void PVPRobotManager::setResult(Verdict verdict) {
  // In the order of `Verdict`.
  static constexpr int kRewards[] = {
      Rooms::PVP_ROBOT_PLAYER_WIN_SCORE_AWARD, Rooms::PVP_ROBOT_PLAYER_LOSE_SCORE_AWARD,
      Rooms::PVP_ROBOT_PLAYER_DRAW_SCORE_AWARD};
  // Indexed by this player's verdict, like `kRewards`, so both depend on the order won, lost,
  // drawn. If the player has lost, the player's entry gets `Lost` and 5 points, and the robot's
  // gets `Won` and 15.
  constexpr Verdict kOpponentVerdict[] = {Verdict::Lost, Verdict::Won, Verdict::Drawn};
  Value info = Rooms::getInstance().battleResultRoomInfo;
  Value players = Value::list();
  for (Value player : info["Players"].items()) {
    bool isOwn = player["JoinData"]["userID"].text() == Player::getOnlineUserID();
    int own = int(isOwn ? verdict : kOpponentVerdict[int(verdict)]);
    // Despite its name, this field holds the number of a verdict, not a yes or no.
    player.set("IsWinner", own);
    player.set("RewardScore", kRewards[own]);
    players.push(player);
  }
  info.set("Players", players);
  Rooms::getInstance().setBattleResult(info);
}

}  // namespace versus
