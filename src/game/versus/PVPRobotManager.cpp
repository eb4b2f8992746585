#include "game/versus/PVPRobotManager.h"

#include <algorithm>
#include <span>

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

static base::Ref<PVPRobotManager> one;
static void endRobot() { one = nullptr; }

PVPRobotManager& PVPRobotManager::getInstance() {
  if (!one) {
    one = base::make<PVPRobotManager>();
    core::atGameEnd(&endRobot);
  }
  return *one;
}

void PVPRobotManager::onCreate() {
  Object::onCreate();
  scenes::playerLeft().add({asking_, &endRobot});
}

// --- a name ---

void PVPRobotManager::randomRobotNameFromServer() {
  constexpr int kTimes = 5;
  randomRobotName_.clear();
  if (Player::account()) ask(kTimes);
}

void PVPRobotManager::ask(int times) {
  if (times == 0) return;
  auto answered = [this, times](int code, const Value& reply) {
    std::string name = reply["account_info"]["nickname"].text();
    bool isReadable = !social::shownName(name, "").empty();
    bool isSomebody = code > 0 && isReadable && name != Player::getOnlineNickName();
    if (isSomebody) {
      randomRobotName_ = name;
    } else {
      ask(times - 1);
    }
  };
  online::Client::getInstance().getAccountRand({asking_, answered});
}

// --- costumes and record ---

namespace {

int randomShow(int kind, int usual) {
  constexpr int kInCatalogue = 2;
  auto shows =
      tables::ItemPropertyManager::getSpecifiedTypeItems(ItemConst::ITEM_TYPE_CELL_SHOW, kind, -1, kInCatalogue);
  return shows.empty() ? usual : shows[std::size_t(core::MathUtil::getRandomInt(int(shows.size())))].ID;
}

int randomLevel() {
  constexpr int kApart = 3, kHighest = 34;
  int own = Versus::getPVPScoreLevel();
  return getRandomIntByRange(std::max(own - kApart, 0), std::min(own + kApart, kHighest) + 1);
}

int randomRank() {
  constexpr int kApart = 100, kUnknown = 100000;
  int own = Versus::getPVPScoreTotalRank();
  return own > 0 ? getRandomIntByRange(std::max(own - kApart, 0), own + kApart + 1)
                 : getRandomIntByRange(kUnknown, 2 * kUnknown);
}

Value robotData(const std::string& name) {
  constexpr int kLongestStreak = 3;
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

Value entry(const Value& joinData, bool isHost) {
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

int grade(int value, std::span<const int> above) {
  return int(std::ranges::count_if(above, [value](int limit) { return value > limit; }));
}

}  // namespace

int PVPRobotManager::difficultyLevel(int battles, int winningStreak, int losingStreak) {
  constexpr int kBattles[] = {50, 200, 500, 1000, 2000}, kStreaks[] = {1, 3, 5, 8, 12}, kSeasoned = 100;
  int losses = grade(losingStreak, kStreaks) * (battles >= kSeasoned ? 2 : 1);
  return std::max(grade(battles, kBattles) + grade(winningStreak, kStreaks) - losses, 0);
}

bool PVPRobotManager::createRobotRoomInfo() {
  if (!Player::onlineUserData || randomRobotName_.empty()) return false;
  robotDifficultyLevel = difficultyLevel(
      Versus::getPVPBattleCountTotal(), Versus::getPVPWinningStreakCurrent(), Versus::getPVPLosingStreakCurrent());
  Value room = newPVPRoomData();
  room.set("state", "0");
  Rooms::getInstance().battleResultRoomInfo = Value::record(
      {{"BattleState", 0},
       {"RoomData", room},
       {"Players", Value::list({entry(newPVPPlayerData(), true), entry(robotData(randomRobotName_), false)})}});
  return true;
}

void PVPRobotManager::setResult(Verdict verdict) {
  // In the order of `Verdict`.
  static constexpr int kRewards[] = {
      Rooms::PVP_ROBOT_PLAYER_WIN_SCORE_AWARD, Rooms::PVP_ROBOT_PLAYER_LOSE_SCORE_AWARD,
      Rooms::PVP_ROBOT_PLAYER_DRAW_SCORE_AWARD};
  constexpr Verdict kOther[] = {Verdict::Lost, Verdict::Won, Verdict::Drawn};
  Value info = Rooms::getInstance().battleResultRoomInfo.copy();
  for (Value player : info["Players"].items()) {  // not a copy: it shares its fields with the list
    bool isOwn = player["JoinData"]["userID"].text() == Player::getOnlineUserID();
    int own = int(isOwn ? verdict : kOther[int(verdict)]);
    player.set("IsWinner", own);
    player.set("RewardScore", kRewards[own]);
  }
  Rooms::getInstance().setBattleResult(info);
}

}  // namespace versus
