/*
 * Defines the type, initial value and refusal message of each record in one table, and converts
 * stored values to fit it. A caller gets a definition from `records()` or `record()`, then calls
 * `initial` for a fresh value or `convert` for a stored one. The function pointers in the table
 * also serve as marks: `convert` compares them to choose the lowest number allowed and to decide
 * whether the levels need a repair. Some initial values depend on PLAYER_INIT_MODE, on the
 * calendar or on whether the account is online.
 */
#include "rules/profile/PlayerInitData.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

#include "engine/config/ConfigDynamic.h"
#include "engine/texts/Text.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/Player.h"

namespace profile {

using base::Value;
using Type = Value::Type;
using Init = PlayerInitData;
using texts::Text;

// These wrappers give every initial value the signature that `RecordDefinition::initial` needs.
// Only `diamonds` uses the argument.
static Value gold(bool) { return Init::initDefaultGold(); }
static Value diamonds(bool online) { return Init::initDefaultDiamond(online); }
static Value levels(bool) { return Init::initDefaultLevelInfos(); }
static Value items(bool) { return Init::initDefaultItems(); }
static Value help(bool) { return Init::initDefaultHelpInfos(); }
static Value shares(bool) { return Init::initDefaultTodayShareInfos(); }
static Value versus(bool) { return Init::initDefaultPVPInfos(); }
static Value emptyRecord(bool) { return Value::record(); }
// `convert` recognizes this function by its address. A record whose initial value is -1 must use
// it, or a stored -1 would be raised to 0.
static Value none(bool) { return -1; }
static Value zero(bool) { return 0; }
static Value noText(bool) { return ""; }

// The table holds the addresses of the texts, not copies, so it can be constant while the texts
// are filled in at run time. Entries with `+ 100` are separate records with the same type and
// initial value as the entry before them.
static constexpr RecordDefinition kRecords[] = {
    {Player::STORAGE_KEY_TYPE_CURRENT_DIFFICULTY_MODE, Type::Integer, none,
     &Text::TEXT_ONLINE_USER_DIFFICULTY_SAVE_FAILED, false},
    {Player::STORAGE_KEY_TYPE_GOLD, Type::Integer, gold, &Text::TEXT_ONLINE_USER_GOLD_SAVE_FAILED},
    {Player::STORAGE_KEY_TYPE_GOLD + 100, Type::Integer, gold, &Text::TEXT_ONLINE_USER_GOLD_SAVE_FAILED},
    {Player::STORAGE_KEY_TYPE_DIAMOND, Type::Integer, diamonds, &Text::TEXT_ONLINE_USER_DIAMOND_SAVE_FAILED},
    {Player::STORAGE_KEY_TYPE_PLAYERGUIDE, Type::Integer, none, &Text::TEXT_ONLINE_USER_GUIDE_SAVE_FAILED, false},
    {Player::STORAGE_KEY_TYPE_LEVELINFOS, Type::Record, levels, &Text::TEXT_ONLINE_USER_LEVEL_INFO_SAVE_FAILED},
    {Player::STORAGE_KEY_TYPE_LEVELINFOS + 100, Type::Record, levels, &Text::TEXT_ONLINE_USER_LEVEL_INFO_SAVE_FAILED},
    {Player::STORAGE_KEY_TYPE_ITEMINFOS, Type::Record, items, &Text::TEXT_ONLINE_USER_ITEM_INFO_SAVE_FAILED},
    {Player::STORAGE_KEY_TYPE_TECHINFOS, Type::Record, emptyRecord, &Text::TEXT_ONLINE_USER_TECH_INFO_SAVE_FAILED},
    {Player::STORAGE_KEY_TYPE_TECHINFOS + 100, Type::Record, emptyRecord,
     &Text::TEXT_ONLINE_USER_TECH_INFO_SAVE_FAILED},
    {Player::STORAGE_KEY_TYPE_FUNBOOKBATTLEUNITINFOS, Type::Record, emptyRecord,
     &Text::TEXT_ONLINE_USER_FUNBOOK_BATTLE_UNIT_SAVE_FAILED},
    {Player::STORAGE_KEY_TYPE_FUNBOOKPATIENTINFOS, Type::Record, emptyRecord,
     &Text::TEXT_ONLINE_USER_FUNBOOK_PATIENT_UNIT_SAVE_FAILED},
    {Player::STORAGE_KEY_TYPE_SCENE_HELP, Type::Record, help, &Text::TEXT_ONLINE_USER_HELP_SAVE_FAILED},
    {Player::STORAGE_KEY_TYPE_GIFTS, Type::Integer, zero, &Text::TEXT_ONLINE_USER_GIFT_SAVE_FAILED, false},
    {Player::STORAGE_KEY_TYPE_VS_OPEN, Type::Record, emptyRecord, &Text::TEXT_ONLINE_USER_VS_INFO_SAVE_FAILED},
    {Player::STORAGE_KEY_TYPE_TODAY_AWARD_GET, Type::Record, emptyRecord,
     &Text::TEXT_ONLINE_USER_TODAY_AWARD_SAVE_FAILED},
    {Player::STORAGE_KEY_TYPE_TODAY_SHARE, Type::Record, shares, &Text::TEXT_ONLINE_USER_SHARE_INFO_SAVE_FAILED},
    {Player::STORAGE_KEY_TYPE_ACHIEVEMENT, Type::Record, emptyRecord, &Text::TEXT_ONLINE_USER_ACHIEVEMENT_SAVE_FAILED},
    {Player::STORAGE_KEY_TYPE_STATIS_INFOS, Type::Record, emptyRecord, &Text::TEXT_ONLINE_USER_STATIS_SAVE_FAILED},
    {Player::STORAGE_KEY_TYPE_RECHARGE_STORE, Type::Text, noText, &Text::TEXT_ONLINE_USER_RECHARGE_SAVE_FAILED, false},
    {Player::STORAGE_KEY_TYPE_PVPINFOS, Type::Record, versus, &Text::TEXT_ONLINE_USER_PVP_SAVE_FAILED},
};
static_assert(
    std::ranges::max(kRecords, {}, &RecordDefinition::key).key <= Init::LAST_KEY,
    "older versions of the game service would refuse this record");

std::span<const RecordDefinition> PlayerInitData::records() { return kRecords; }
// The reference points into the static table, so it stays valid for the whole run.
const RecordDefinition& PlayerInitData::record(int key) {
  auto found = std::ranges::find(kRecords, key, &RecordDefinition::key);
  if (found == std::end(kRecords))
    throw std::invalid_argument(fmt::format("add record {} to kRecords in src/rules/profile/PlayerInitData.cpp", key));
  return *found;
}

// Adds the first level if it is missing, since all others are opened by winning the one before.
static Value withFirstLevel(const Value& levels) {
  if (levels["0"].at(0).isList()) return levels;
  // Starts from the levels that exist, so that the results of later levels survive. Only index 0
  // is replaced, with no stars and no wins.
  Value repaired = levels, first = Value::list(levels["0"].items());
  first.set(std::size_t(0), Value::list({0, 0}));
  repaired.set("0", first);
  return repaired;
}

Value RecordDefinition::convert(const Value& found) const {
  if (type == Type::Integer) {  // a service or an older version may have stored 800.0 or "800"
    // Reads a text twice with different fallbacks, which agree only if it really holds a number:
    // "800" gives 800 both times, but "abc" gives 0 and then 1, and is rejected.
    bool number = found.isNumber() || (found.isText() && found.integer(0) == found.integer(1));
    // -1 is valid only where it is the initial value. Money is never below 0.
    std::int64_t minimum = initial == none ? -1 : 0;
    // Raises a number that is too low instead of rejecting it: a gold record of -50 becomes 0, and
    // a guide record of -5 becomes -1.
    return number ? Value(std::max(found.integer(), minimum)) : Value();
  }
  // Records and texts must already have the right type. The repair below applies to the level
  // records of both modes, because both use `levels` as their initial value.
  if (found.type() != type) return {};
  return initial == levels ? withFirstLevel(found) : found;
}

static bool hasRichStart() { return config::ConfigDynamic::PLAYER_INIT_MODE == 1; }

int PlayerInitData::initDefaultDiamond(bool online) {
  // A local profile starts with 10 diamonds and a new account with 20; with the rich start, it is
  // 100 and 110.
  return (hasRichStart() ? 100 : 10) + (online ? ONLINE_USER_REGISTER_BONUS_DIAMOND : 0);
}

Value PlayerInitData::initDefaultLevelInfos() {
  // Stage 0 starts with one open level without stars or wins. `Progress` tells stages from the
  // other fields by their keys, which consist only of digits, and reads the opened stage index
  // from the second number of "limit".
  return Value::record(
      {{"0", Value::list({Value::list({0, 0})})},
       {"limit", Value::list({0, 0})},
       {"hpGuide", 0},
       {"mpGuide", 0},
       {"itemGuide", 0},
       {"soldierGuide", 0}});
}

Value PlayerInitData::initDefaultItems() {
  if (!hasRichStart()) return Value::record({{"0", 1}, {"1", 1}, {"2", 1}});
  return Value::record(
      {{"0", 5}, {"1", 3}, {"2", 2}, {"3", 20}, {"4", 20}, {"5", 20}, {"6", 20}, {"7", 20}, {"8", 20}});
}

// The list under "0" holds the open help pages, so page 0 is open from the start.
Value PlayerInitData::initDefaultHelpInfos() { return Value::record({{"0", Value::list({0})}}); }

Value PlayerInitData::initDefaultTodayShareInfos() {
  // Reads the date once, so that the three entries agree even if midnight passes during the call.
  std::string today = Calendar::dateText();
  return Value::record(
      {{"0", Value::list({0, today})}, {"1", Value::list({0, today})}, {"2", Value::list({0, today})}});
}

Value PlayerInitData::initDefaultPVPInfos() { return Value::record({{"17", 6}, {"18", Calendar::getServerTime()}}); }

}  // namespace profile
