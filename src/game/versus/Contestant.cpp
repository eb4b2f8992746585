/*
 * Converts between the records that devices exchange in a versus room and the Contestant struct.
 * Outgoing records are filled from this player's profile. Incoming entries are found in the room's
 * player list and pass through one reader, which clamps numbers and replaces unusable costumes.
 * This player's own description takes the same route: it is packed as an outgoing record and read
 * back, so both sides of the lobby follow the same rules.
 */
#include "game/versus/Contestant.h"

#include <algorithm>

#include "game/common/HeartFlowerViewSpine.h"
#include "game/social/OtherPlayers.h"
#include "rules/profile/Codes.h"
#include "rules/profile/Versus.h"
#include "rules/tables/ItemPropertyManager.h"
#include "rules/tables/PVPLevelDataManager.h"

namespace versus {

using base::Value;
using profile::ItemConst, profile::Player, profile::Versus;

// Reads the id of a costume that another device has sent. The id becomes part of a file name, so an unknown one is
// replaced by the default costume `fallback`.
static int readCostume(const Value& id, int kind, int fallback) {
  const int costume = profile::toInt(id);
  // The type and kind are checked too, so a scene's id can't pass as a character.
  const auto* item = tables::propertyOf(costume);
  return item && item->type == ItemConst::ITEM_TYPE_CELL_SHOW && item->subType == kind ? costume : fallback;
}

static Contestant read(const Value& entry) {
  const Value& data = entry["JoinData"];
  const auto& levels = tables::PVPLevelDataManager::PVP_STAGE_LEVEL_DATA_DICT;
  // The last key of the table is the top level. With an empty table, every level becomes 0.
  int highest = levels.empty() ? 0 : levels.rbegin()->first;
  // The clamp keeps the cast within Verdict: 7 becomes 2, which is Drawn. A negative rank becomes
  // 0, meaning unknown.
  return {
      .userID = data["userID"].text(),
      .nickName = social::shownName(data["nickName"].text(), data["userID"].text()),
      .characterShow = readCostume(
          data["pvpCharacterShowID"], ItemConst::ITEM_SUBTYPE_CELL_SHOW_CHARACTER,
          common::PVPCharacterShowMovie::kUsualCharacter),
      .sceneShow = readCostume(
          data["pvpSceneShowID"], ItemConst::ITEM_SUBTYPE_CELL_SHOW_SCENE, Versus::PVP_DEFAULT_SCENE_SHOW_ID),
      .baseShow = readCostume(
          data["pvpBaseShowID"], ItemConst::ITEM_SUBTYPE_CELL_SHOW_FLOWER, Versus::PVP_DEFAULT_FLOWER_SHOW_ID),
      .level = std::clamp(profile::toInt(data["pvpScoreLevel"]), 0, highest),
      .rank = std::max(profile::toInt(data["pvpScoreTotalRank"]), 0),
      .isHost = entry["IsHost"].boolean(),
      .verdict = Verdict(std::clamp(profile::toInt(entry["IsWinner"]), 0, 2)),
      .reward = std::max(profile::toInt(entry["RewardScore"]), 0)};
}

// Takes the first entry whose user ID equals this player's, or differs from it if `isSelf` is
// false. Finds nothing while there is no online user.
std::optional<Contestant> findContestant(const Value& roomInfo, bool isSelf) {
  if (!Player::onlineUserData) return {};
  for (const Value& entry : roomInfo["Players"].items())
    if (entry["JoinData"].isRecord() && (entry["JoinData"]["userID"].text() == Player::getOnlineUserID()) == isSelf)
      return read(entry);
  return {};
}

// The keys must match those that read() looks up.
Value newPVPPlayerData() {
  return Value::record(
      {{"userID", Player::getOnlineUserID()},
       {"nickName", Player::getOnlineNickName()},
       {"pvpCharacterShowID", Versus::getPVPCharacterShowID()},
       {"pvpSceneShowID", Versus::getPVPSceneShowID()},
       {"pvpBaseShowID", Versus::getPVPBaseShowID()},
       {"pvpScoreLevel", Versus::getPVPScoreLevel()},
       {"pvpScoreTotalRank", Versus::getPVPScoreTotalRank()},
       {"pvpWinningStreakCurrent", Versus::getPVPWinningStreakCurrent()},
       {"pvpLosingStreakCurrent", Versus::getPVPLosingStreakCurrent()}});
}

Value newPVPRoomData() {
  return Value::record(
      {{"state", 0},
       {"level", Versus::getPVPScoreLevel()},
       {"userID", Player::getOnlineUserID()},
       {"nickName", Player::getOnlineNickName()}});
}

Contestant thisPlayer() { return read(Value::record({{"JoinData", newPVPPlayerData()}})); }

}  // namespace versus
