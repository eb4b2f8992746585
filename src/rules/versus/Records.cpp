/*
 * Supplies the tables that `read` and `write` follow to turn records into message values and back.
 * The record's type alone selects the overload of `fieldsOf`; its argument is never looked at. The
 * limits in a row matter only for reading, where `assign` rejects a number outside them but cuts a
 * text that is too long. Two helpers at the end take single values out of messages.
 */
#include "rules/versus/Records.h"

#include "rules/lane/LanxCoord.h"
#include "rules/online/RoomConnection.h"
#include "rules/profile/Codes.h"

namespace versus {

// A double holds the largest int exactly, so a number that passes this limit can be converted to
// int without overflow.
constexpr double kMaxInt = std::numeric_limits<int>::max(), kLongestName = 64;

std::span<const Field<lane::BuffLanx>> fieldsOf(const lane::BuffLanx&) {
  using Buff = lane::BuffLanx;
  // The table must be static, since the returned span only points to it. An invalid buff is
  // dropped on its own: the unit that carries it stays valid.
  static constexpr Field<Buff> fields[] = {
      {"sourceSkillId", "SourceSkillId", &Buff::sourceSkillId, -1, kMaxInt},
      {"type", "Type", &Buff::type, 0, Buff::BUFF_CRITICAL_TYPE},
      {"isDebuff", "IsDebuff", &Buff::isDebuff},
      {"effect", "Effect", &Buff::effect, -10, 10},
      {"durationTime", "DurationTime", &Buff::durationTime, 0, kMaxInt},
      {"alreadyTokenTimes", "AlreadyTokenTimes", &Buff::timesDone, 0, kMaxInt},
      {"startTime", "StartTime", &Buff::startTime, 0, kMaxInt},
      {"endTime", "EndTime", &Buff::endTime, 0, kMaxInt},
  };
  return fields;
}

std::span<const Field<UnitRecord>> fieldsOf(const UnitRecord&) {
  // `index` and `type` start at 1 but default to 0, so a unit without them is rejected.
  static constexpr Field<UnitRecord> fields[] = {
      {"index", "Index", &UnitRecord::index, 1, kMaxInt},
      {"type", "Type", &UnitRecord::type, 1, 99999},
      {"isPlayer", "IsPlayer", &UnitRecord::isPlayer},
      {"isDead", "IsDead", &UnitRecord::isDead},
      {"hp", "Hp", &UnitRecord::hp, 0, 1000000},
      {"x", "x", &UnitRecord::x, -100, 1100},
      {"y", "y", &UnitRecord::y, -1000, 1000},
      {"buffs", "UnitBuffInfos", &UnitRecord::buffs},
  };
  return fields;
}

std::span<const Field<SoldierRecord>> fieldsOf(const SoldierRecord&) {
  // `Room::handleSoldiers` relies on these limits to skip unknown kinds, which then use up no
  // index.
  static constexpr Field<SoldierRecord> fields[] = {
      {"type", "Type", &SoldierRecord::type, 1, profile::Soldier::Last},
      {"index", "Index", &SoldierRecord::index, 1, 999999999}};
  return fields;
}

std::span<const Field<JoinRecord>> fieldsOf(const JoinRecord&) {
  using Join = JoinRecord;
  // One negative number discards the whole record, and `Room::join` then continues with the
  // defaults.
  static constexpr Field<Join> fields[] = {
      {"userID", "userID", &Join::userID, 0, kLongestName},
      {"nickName", "nickName", &Join::nickName, 0, kLongestName},
      {"pvpCharacterShowID", "pvpCharacterShowID", &Join::pvpCharacterShowID, 0, kMaxInt},
      {"pvpSceneShowID", "pvpSceneShowID", &Join::pvpSceneShowID, 0, kMaxInt},
      {"pvpBaseShowID", "pvpBaseShowID", &Join::pvpBaseShowID, 0, kMaxInt},
      {"pvpScoreLevel", "pvpScoreLevel", &Join::pvpScoreLevel, 0, kMaxInt},
      {"pvpScoreTotalRank", "pvpScoreTotalRank", &Join::pvpScoreTotalRank, 0, kMaxInt},
      {"pvpWinningStreakCurrent", "pvpWinningStreakCurrent", &Join::pvpWinningStreakCurrent, 0, kMaxInt},
      {"pvpLosingStreakCurrent", "pvpLosingStreakCurrent", &Join::pvpLosingStreakCurrent, 0, kMaxInt},
  };
  return fields;
}

std::span<const Field<MagicRecord>> fieldsOf(const MagicRecord&) {
  using Magic = MagicRecord;
  // The lower limit equals the default of `targetCol` and `targetRow`, so a magic without a target
  // cell passes.
  constexpr double kMinCell = Magic::kNowhere, kColumns = lane::LanxCoord::GRID_COUNT_X;
  static constexpr Field<Magic> fields[] = {
      {"isHost", "isHost", &Magic::isHost},
      {"userID", "userID", &Magic::userID, 0, kLongestName},
      {"magicRangeType", "magicRangeType", &Magic::magicRangeType, Magic::BeforeFront, Magic::AtCell},
      {"magicID", "magicID", &Magic::magicID, 1, 999999},
      {"isUserPlayer", "isUserPlayer", &Magic::isUserPlayer},
      {"targetCol", "targetCol", &Magic::targetCol, kMinCell, kColumns},
      {"targetRow", "targetRow", &Magic::targetRow, kMinCell, 0},
  };
  return fields;
}

std::span<const Field<ResultRecord>> fieldsOf(const ResultRecord&) {
  // The default of `isWinner`, -1, is out of range, so a result that lacks it is rejected.
  // `Room::endBattle` uses the number as an array index.
  static constexpr Field<ResultRecord> fields[] = {
      {"isHost", "IsHost", &ResultRecord::isHost},
      {"userID", "userID", &ResultRecord::userID, 0, kLongestName},
      {"isWinner", "IsWinner", &ResultRecord::isWinner, 0, 1},
  };
  return fields;
}

// Clamps in 64 bits before narrowing: with `most` = 300, 5000000000 gives 300 instead of wrapping
// around. `most` mustn't be negative.
int clampedInt(const base::Value& value, int most) { return int(std::clamp<std::int64_t>(value.integer(), 0, most)); }

std::string textOf(const base::Value& values, std::size_t index, int flagIndex) {
  std::string text = values.at(index).text();
  return flagIndex >= 0 && values.at(std::size_t(flagIndex)).boolean() ? online::unpacked(text) : text;
}

}  // namespace versus
