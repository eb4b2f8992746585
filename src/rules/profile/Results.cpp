// Results of versus and challenge, and what a new day or week does to the profile.
#include <algorithm>

#include "base/Numbers.h"
#include "engine/core/MathUtil.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Player.h"
#include "rules/profile/Shown.h"
#include "rules/tables/ChallengeLevelDataManager.h"
#include "rules/tables/PVPLevelDataManager.h"

namespace profile {

using base::Value;

// --- versus ---

void Player::setPVPBattleResultInfos(Value room) {
  // A room counts once: it must be finished and not yet marked as recorded. The mark is set at the
  // very end.
  if (!exists() || !onlineUserData || !room[PVP_BATTLE_FINISHED].boolean() ||
      room[PVP_BATTLE_RESULT_ROOM_INFO_RECORDED].boolean())
    return;
  const auto& players = room["Players"].items();
  auto own = std::find_if(players.begin(), players.end(), [](const Value& entry) {
    return entry["JoinData"] && entry["JoinData"]["userID"].text() == getOnlineUserID();
  });
  // If the player isn't among those in the room, nothing is counted and the room stays unmarked.
  if (own == players.end()) return;
  platform::Store::Together together;
  // Must come before the counting and before the restore time is moved below. Otherwise the new
  // result would be added to the numbers of an old day or week, or the change of day would go
  // unnoticed.
  resetVersus();

  Value versus = record(STORAGE_KEY_TYPE_PVPINFOS);
  auto add = [&](int field, std::int64_t by = 1) { versus.set(text(field), versus[text(field)].integer() + by); };
  auto clear = [&](int field) { versus.set(text(field), 0); };
  // Lengthens one streak, raises its record if needed and ends the opposite streak. With 14 at 4
  // and 12 at 4, a call with (14, 12, 15) leaves 14 at 5, 12 at 5 and 15 at 0.
  auto streak = [&](int current, int highest, int ended) {
    add(current);
    versus.set(text(highest), std::max(versus[text(highest)].integer(), versus[text(current)].integer()));
    clear(ended);
  };
  // Score and match count are each kept three times. `resetVersus` clears 23 and 22 on a new day,
  // 5 and 19 in a new week, and leaves 3 and 16 alone as running totals.
  std::int64_t score = (*own)["RewardScore"].integer();
  for (int field : {3, 5, 23}) add(field, score);
  for (int field : {16, 19, 22}) add(field);
  // Without a usable `IsWinner` the value is 2, which takes the default branch: the match is
  // counted in 11 and both streaks end.
  switch ((*own)["IsWinner"].integer(2)) {
    case 0:
      add(9), streak(14, 12, 15);
      break;
    case 1:
      add(10), streak(15, 13, 14);
      break;
    default:
      add(11), clear(14), clear(15);
  }
  // Needs the new total score, so it follows the additions above.
  calculatePlayerPVPLevel();
  setPVPLastRestoreTime(Calendar::milliseconds());  // saves the record

  onlineUserData->uploadScores(
      STORAGE_KEY_PVP_RANK_TOTAL_SCORE, int(getPVPScoreTotal()), int(getPVPBattleCountTotal()));
  onlineUserData->uploadScores(
      STORAGE_KEY_PVP_RANK_WEEKLY_SCORE, int(getPVPScoreWeek()), int(getPVPCurrentWeekBattleCount()));
  room.set(PVP_BATTLE_RESULT_ROOM_INFO_RECORDED, true);
}

// Amounts of 0 or less are skipped. Gold and diamonds stop at the highest number instead of
// overflowing.
void Player::receive(const tables::Awards& awards) {
  if (awards.awardsCP > 0) setGold(base::addSaturating(gold(), awards.awardsCP));
  if (awards.awardsElixir > 0) setDiamond(base::addSaturating(diamond(), awards.awardsElixir));
  if (awards.awardsEnergy > 0) EnergyManager::getInstance().addEnergyPoints(awards.awardsEnergy, true);
}

// Looks up the rank for the total score. Unless it has risen, nothing is written and no award is
// given. `held` is read before the new rank is stored, because the screen is told the rank that
// the player is leaving.
void Player::calculatePlayerPVPLevel() {
  int held = int(getPVPScoreLevel());
  auto rank = tables::PVPLevelDataManager::calculatePlayerPVPLevel(held, int(getPVPScoreTotal()));
  if (!exists() || !rank.risen) return;
  platform::Store::Together together;
  setPVPScoreLevel(rank.level);
  shown().versusRankRose(held);
  receive(rank.awards);
}

// The day first: only a new week moves the mark that both look at.
void Player::resetVersus() {
  // Without an earlier time there is nothing to compare with, so nothing is cleared.
  std::int64_t last = getPVPLastRestoreTime(), now = Calendar::milliseconds();
  if (last <= 0) return;
  Value versus = record(STORAGE_KEY_TYPE_PVPINFOS);
  bool newDay = !Calendar::isToday(last);
  // A new day alone leaves the time as it is. Later calls may clear these fields again until a
  // result moves the time, but until then they are 0 anyway.
  if (newDay)
    for (const char* field : {"22", "23"}) versus.set(field, 0);
  int weeks = Calendar::weeksPassed(last, now);
  if (weeks > 0) {
    // Field 6 takes over the score of the week just before this one, so it must be copied before 5
    // is cleared. With 120 in field 5, one week passed gives 120, while three weeks passed give 0.
    versus.set("6", weeks == 1 ? versus["5"].integer() : 0);
    for (const char* field : {"5", "7", "19"}) versus.set(field, 0);
    // If the time stayed, the next call would find the same week passed again and overwrite field
    // 6 with the 0 now in field 5.
    versus.set("20", now);
  }
  if (newDay || weeks > 0) save(STORAGE_KEY_TYPE_PVPINFOS);
}

// --- challenge ---

int Player::getVSChallengeLevel() { return int(field(STORAGE_KEY_TYPE_VS_OPEN, "9999")); }
// Level, experience and chosen items share one record with the entries of the modes, under the
// keys 9999, 9998 and 9997. Keys of modes must stay clear of these.
void Player::setVSChallengeLevel(int level) { setField(STORAGE_KEY_TYPE_VS_OPEN, "9999", level); }
int Player::getVSChallengeExp() { return int(field(STORAGE_KEY_TYPE_VS_OPEN, "9998")); }
void Player::setVSChallengeExp(int exp) { setField(STORAGE_KEY_TYPE_VS_OPEN, "9998", exp); }

std::vector<int> Player::getVSChallengeItemSelected() {
  std::vector<int> items;
  for (const Value& item : record(STORAGE_KEY_TYPE_VS_OPEN)["9997"].items()) items.push_back(int(item.integer()));
  return items;
}
// With `toSave` false the choice stays in memory until something else saves this record.
void Player::setVSChallengeItemSelected(const std::vector<int>& items, bool toSave) {
  if (!exists()) return;
  record(STORAGE_KEY_TYPE_VS_OPEN).set("9997", Value::list({items.begin(), items.end()}));
  if (toSave) save(STORAGE_KEY_TYPE_VS_OPEN);
}

// Creates the entry of a mode on first use, and replaces one that isn't a record, so that callers
// can set fields in it at once. Without a profile record nothing is created.
Value Player::challenge(int mode) {
  Value all = record(STORAGE_KEY_TYPE_VS_OPEN);
  std::string key = text(STORAGE_KEY_VS_CHALLENG_RANK_NEW + mode);
  if (all && !all[key].isRecord()) all.set(key, Value::record());
  return all[key];
}
void Player::setChallenge(int mode, const char* field, Value value) {
  if (!exists()) return;
  challenge(mode).set(field, std::move(value));
  save(STORAGE_KEY_TYPE_VS_OPEN);
}

// The reset comes first, so that a run after a change of week starts the new week's best score
// instead of competing with the old one. Of the fields raised here, 5 and 6 outlast the resets, 7
// starts again each day, and 1 and 8 each week.
void Player::setVSChallengeResultInfos(int mode, int score) {
  if (!exists()) return;
  platform::Store::Together together;
  resetChallenge();
  Value entry = challenge(mode);
  for (const char* best : {"1", "5"}) entry.set(best, std::max<std::int64_t>(entry[best].integer(), score));
  for (const char* runs : {"6", "7", "8"}) entry.set(runs, entry[runs].integer() + 1);
  entry.set("9", Calendar::milliseconds());
  save(STORAGE_KEY_TYPE_VS_OPEN);
  if (isOnlineUser && onlineUserData)
    onlineUserData->uploadScores(
        getStorageVSChallengeRankKey(mode, true), int(getVSChallengeScoreWeek(mode)), getVSChallengeLevel());
}

// A level that the table lacks still earns 50.
int Player::getVSChallengeExpObtainedAfterBattle(int level) {
  auto* data = tables::ChallengeLevelDataManager::getLevelData(level);
  return data ? data->expLevelBonus : 50;
}

void Player::calculatePlayerChallengeLevel() {
  auto level =
      tables::ChallengeLevelDataManager::calculatePlayerChallengeLevel(getVSChallengeLevel(), getVSChallengeExp());
  if (!exists() || !level.risen) return;
  platform::Store::Together together;
  setVSChallengeLevel(level.level);
  receive(level.awards);
}

// Works like `resetVersus`: the day clears the run count in 7, and the week moves the best score
// from 1 to 2 before clearing it.
void Player::resetChallenge() {  // mode 0 is the one in play
  std::int64_t last = getVSChallengeLastRestoreTime(0), now = Calendar::milliseconds();
  if (last <= 0) return;
  Value entry = challenge(0);
  bool newDay = !Calendar::isToday(last);
  if (newDay) entry.set("7", 0);
  int weeks = Calendar::weeksPassed(last, now);
  if (weeks > 0) {
    entry.set("2", weeks == 1 ? entry["1"].integer() : 0);
    for (const char* field : {"1", "3", "8"}) entry.set(field, 0);
    entry.set("9", now);
    entry.set("11", 1);
  }
  if (newDay || weeks > 0) save(STORAGE_KEY_TYPE_VS_OPEN);
}

// An entry can be a list or a record. This reads the list form, in the order in which `setVsOpen`
// writes it; for a record the result is empty.
std::optional<Player::VsInfo> Player::getVsInfo(int mode) {
  Value entry = record(STORAGE_KEY_TYPE_VS_OPEN)[text(mode)];
  if (!entry.isList()) return {};
  auto number = [&](int index) { return int(entry.at(index).integer()); };
  return VsInfo{number(0), number(1), number(2), number(3)};
}
// Copes with both forms: the score is field 1 of a record, or the second number of a list.
int Player::getVsScore(int mode) {
  Value entry = record(STORAGE_KEY_TYPE_VS_OPEN)[text(mode)];
  return int((entry.isRecord() ? entry["1"] : entry.at(1)).integer());
}
// Stores a result with more points than the best one, and returns true if it beat an earlier one.
// With a best of 40, 40 points change nothing and 41 return true; a first result is stored but
// returns false.
bool Player::setVsOpen(int mode, const VsInfo& result) {
  auto best = getVsInfo(mode);
  if (!exists() || (best && result.points <= best->points)) return false;
  setField(
      STORAGE_KEY_TYPE_VS_OPEN, text(mode).c_str(),
      Value::list({result.ranking, result.points, result.continueTime, result.time}));
  return best.has_value();
}

// --- shares ---

bool Player::isTodayShareable(int platform) {
  // Asking can also write: an entry from another day is replaced by a count of 0 for today.
  // `addTodayShareInfo` relies on this when it raises the count.
  Value shares = record(STORAGE_KEY_TYPE_TODAY_SHARE);
  if (!shares) return false;
  Value entry = shares[text(platform)];
  if (entry.at(1).text() != Calendar::dateText())
    setField(STORAGE_KEY_TYPE_TODAY_SHARE, text(platform).c_str(), entry = Value::list({0, Calendar::dateText()}));
  return entry.at(0).integer() < SOCIAL_PLATFORM_SHARE_COUNT_MAX;
}
void Player::addTodayShareInfo(int platform) {
  if (!isTodayShareable(platform)) return;
  Value entry = record(STORAGE_KEY_TYPE_TODAY_SHARE)[text(platform)];
  entry.set(std::size_t(0), entry.at(0).integer() + 1);
  save(STORAGE_KEY_TYPE_TODAY_SHARE);
}

// --- the start of a profile ---

void Player::startDay() {
  if (getIsDifficultySelectorBought()) setLocalIsDifficultySelectorBought(true);

  if (getPVPSceneShowID() <= 0) setPVPSceneShowID(PVP_DEFAULT_SCENE_SHOW_ID);
  if (getPVPCharacterShowID() <= 0)
    setPVPCharacterShowID(
        core::MathUtil::tenThousandsRandomProbability(5000) ? PVP_DEFAULT_CHARACTER_SHOW_MALE_ID
                                                            : PVP_DEFAULT_CHARACTER_SHOW_FEMALE_ID);
  // Unlike the checks above, this also replaces positive ids below the default one.
  if (getPVPBaseShowID() < PVP_DEFAULT_FLOWER_SHOW_ID) setPVPBaseShowID(PVP_DEFAULT_FLOWER_SHOW_ID);
  // Both characters are given, whichever was drawn above. Those already owned are skipped, so a
  // repeated call adds nothing.
  for (int show :
       {PVP_DEFAULT_SCENE_SHOW_ID, PVP_DEFAULT_CHARACTER_SHOW_MALE_ID, PVP_DEFAULT_CHARACTER_SHOW_FEMALE_ID,
        PVP_DEFAULT_FLOWER_SHOW_ID})
    if (getItemCount(show) < 1) addItem(show, 1);

  // Marks of other days go; the record is written when one did.
  std::string today = Calendar::dateText();
  // Walks over a separate list of the fields, because `drop` may remove entries from `marks` on
  // the way. `key` names the whole record to save, even if `marks` is just a part of it, as with
  // the notices.
  auto dropOld = [&](int key, Value marks, auto isOld, auto drop) {
    std::vector<Value::Field> all = marks.fields();
    bool changed = false;
    for (const auto& [id, mark] : all)
      if (isOld(mark)) changed = true, drop(marks, id);
    if (changed) save(key);
  };
  auto remove = [](Value& marks, const std::string& id) { marks.remove(id); };
  auto isOldText = [&](const Value& mark) { return mark.text() != today; };
  dropOld(STORAGE_KEY_TYPE_TODAY_AWARD_GET, record(STORAGE_KEY_TYPE_TODAY_AWARD_GET), isOldText, remove);
  dropOld(STORAGE_KEY_TYPE_STATIS_INFOS, statisRecord(Statis::PUSH_NOTIFICATION_DATA), isOldText, remove);
  dropOld(
      STORAGE_KEY_TYPE_TODAY_SHARE, record(STORAGE_KEY_TYPE_TODAY_SHARE),
      [&](const Value& share) { return share.size() == 2 && share.at(1).text() != today; },
      [&](Value& shares, const std::string& id) {
        // The entry stays and its count starts again, in the form that `isTodayShareable` expects.
        shares.set(id, Value::list({0, today}));
      });
  resetDailyAwards();
  resetVersus();
  resetChallenge();
}

}  // namespace profile
