/*
 * Keeps the results of challenge runs in one record of the profile, and closes the week when a new
 * one has begun. Values shared by all modes, an entry for each mode, and lists in the old format
 * lie side by side in that record. A finished run goes through `setVSChallengeResultInfos`, which
 * calls `startWeek`, updates the mode's entry and, if there is an account, uploads the week's best
 * score.
 */
#include "rules/profile/Challenge.h"

#include "base/Numbers.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/ExternalServices.h"
#include "rules/profile/FieldChanges.h"
#include "rules/profile/Items.h"
#include "rules/tables/ChallengeLevelDataManager.h"

namespace profile {

using base::Value;

namespace {

constexpr int kRecord = Player::STORAGE_KEY_TYPE_VS_OPEN;
// These keys lie beside those of the modes, so a new one must not equal a plain mode number, which
// the old results use, or an `entryKey`.
constexpr const char *kLevel = "9999", *kExp = "9998", *kItems = "9997";  // older profiles also have "9996"

std::string entryKey(int mode) { return std::to_string(Player::STORAGE_KEY_VS_CHALLENGE_RANK_NEW + mode); }

using Change = FieldChanges<Challenge::Field>;
// The entry refers to the record while it is being changed, so `alter` must not keep it for later.
void change(int mode, const std::function<void(Change entry)>& alter) {
  Player::change(
      kRecord, [&](Value& record) { changeSubrecord(record, entryKey(mode), [&](Value& entry) { alter({entry}); }); });
}

void setShared(const char* key, const Value& value) {
  Player::change(kRecord, [&](Value& record) { record.set(key, value); });
}

}  // namespace

// --- shared by all modes ---

int Challenge::getVSChallengeLevel() { return toInt(Player::record(kRecord)[kLevel]); }
void Challenge::setVSChallengeLevel(int level) { setShared(kLevel, level); }
int Challenge::getVSChallengeExp() { return toInt(Player::record(kRecord)[kExp]); }
void Challenge::setVSChallengeExp(int exp) { setShared(kExp, exp); }

std::vector<int> Challenge::getVSChallengeItemSelected() {
  std::vector<int> items;
  for (const Value& item : Player::record(kRecord)[kItems].items()) items.push_back(toInt(item));
  return items;
}
void Challenge::setVSChallengeItemSelected(const std::vector<int>& items) {
  setShared(kItems, Value::list({items.begin(), items.end()}));
}

int Challenge::getVSChallengeExpObtainedAfterBattle(int level) {
  auto* data = tables::ChallengeLevelDataManager::getLevelData(level);
  // Levels that the table doesn't have give 50.
  return data ? data->expLevelBonus : 50;
}

void Challenge::calculatePlayerChallengeLevel() {
  auto level =
      tables::ChallengeLevelDataManager::calculatePlayerChallengeLevel(getVSChallengeLevel(), getVSChallengeExp());
  if (!Player::exists() || !level.risen) return;
  platform::Store::BatchWrite batch;
  setVSChallengeLevel(level.level);
  Items::receive(level.awards);
}

// --- separate for each mode ---

Value Challenge::field(int mode, Field field) { return Player::record(kRecord)[entryKey(mode)][std::to_string(field)]; }
void Challenge::set(int mode, Field field, std::int64_t value) {
  change(mode, [&](Change entry) { entry.set(field, value); });
}

int Challenge::getStorageVSChallengeRankKey(int mode, bool isNewFormat) {
  if (mode >= 0 && mode <= 7)
    return mode + (isNewFormat ? Player::STORAGE_KEY_VS_CHALLENGE_RANK_NEW : Player::STORAGE_KEY_VS_CHALLENGE_RANK);
  bool versus = mode == Player::STORAGE_KEY_PVP_RANK_TOTAL_SCORE || mode == Player::STORAGE_KEY_PVP_RANK_WEEKLY_SCORE;
  return versus ? mode : -1;
}

// A count from an earlier day stays stored, but is read as 0, so nothing has to reset it at
// midnight.
int Challenge::getVSChallengeCountToday(int mode) {
  return Calendar::isToday(getVSChallengeLastRestoreTime(mode)) ? number(mode, CountToday) : 0;
}

void Challenge::setVSChallengeResultInfos(int mode, int score, int milliseconds) {
  if (!Player::exists()) return;
  platform::Store::BatchWrite batch;
  // This must come before the score is entered. Otherwise the run would count for the old week,
  // and be cleared with it.
  startWeek();
  change(mode, [&](Change entry) {
    // `LastRestoreTime` isn't updated yet. If it is from yesterday, when there were 4 runs, the
    // count becomes 0 here, and 1 in the loop below.
    entry.set(CountToday, getVSChallengeCountToday(mode));
    for (Field best : {ScoreWeek, ScoreHighest}) entry.set(best, std::max(entry.get(best), score));
    for (Field runs : {CountTotal, CountToday, CountCurWeek})
      entry.set(runs, base::addSaturating(std::max(0, entry.get(runs)), 1));
    entry.set(LastRestoreTime, Calendar::milliseconds());
  });
  if (!Player::account()) return;
  uploadScore(mode);
  externalServices().statis->submitChallengeScore(mode, score, milliseconds / 1000);
}

void Challenge::uploadScore(int mode) {
  if (getVSChallengeCountCurWeek(mode) == 0) return;
  Player::onlineUserData->uploadScores(
      getStorageVSChallengeRankKey(mode, true), getVSChallengeScoreWeek(mode), getVSChallengeLevel());
}

void Challenge::startWeek() {
  std::int64_t last = getVSChallengeLastRestoreTime(kOfferedMode), now = Calendar::milliseconds();
  int weeks = last > 0 ? Calendar::weeksPassed(last, now) : 0;
  if (weeks == 0) return;
  Player::MinorChange minorChange;
  change(kOfferedMode, [&](Change entry) {
    // Reads `ScoreWeek` before the next line clears it. After two weeks or more, the week just
    // before had no runs, so its score is 0.
    entry.set(ScoreLastWeek, weeks == 1 ? entry.get(ScoreWeek) : 0);
    // `CountToday` has to be cleared too, since the new `LastRestoreTime` would make old runs look
    // like today's.
    entry.clear({ScoreWeek, ScoreLastWeekRank, CountCurWeek, CountToday});
    // With this time, a second call in the same week finds that no week has passed.
    entry.set(LastRestoreTime, now);
    entry.set(IsWeekNew, 1);
  });
}

// --- results in the old format, from the first version of the challenge ---

std::optional<Challenge::VsInfo> Challenge::getVsInfo(int mode) {
  const Value& entry = Player::record(kRecord)[std::to_string(mode)];
  if (!entry.isList()) return {};
  return VsInfo{toInt(entry.at(0)), toInt(entry.at(1)), toInt(entry.at(2)), toInt(entry.at(3))};
}
int Challenge::getVsScore(int mode) {
  const Value& entry = Player::record(kRecord)[std::to_string(mode)];
  return toInt(entry.isRecord() ? entry["1"] : entry.at(1));
}
// The first result is stored, but returns false, since there is none to beat. After a best of 500
// points, another 500 changes nothing, while 501 is stored and returns true.
bool Challenge::setVsOpen(int mode, const VsInfo& result) {
  auto best = getVsInfo(mode);
  if (!Player::exists() || (best && result.points <= best->points)) return false;
  setShared(
      std::to_string(mode).c_str(), Value::list({result.ranking, result.points, result.continueTime, result.time}));
  return best.has_value();
}

}  // namespace profile
