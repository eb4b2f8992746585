/*
 * Reads and changes the versus record, whose fields are stored under their numbers as text. A
 * finished match goes through `setPVPBattleResultInfos`: it starts a new week if one is due, adds
 * the result, then works out the rank from the new total and uploads the scores. `LastRestoreTime`
 * tells both the daily and the weekly values whether they are out of date, so code that compares
 * it with the present must run before code that overwrites it.
 */
#include "rules/profile/Versus.h"

#include "base/Numbers.h"
#include "engine/core/MathUtil.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/ExternalServices.h"
#include "rules/profile/FieldChanges.h"
#include "rules/profile/Items.h"
#include "rules/profile/Ui.h"
#include "rules/tables/ItemPropertyManager.h"
#include "rules/tables/PVPLevelDataManager.h"

namespace profile {

using base::Value;

namespace {

constexpr int kRecord = Player::STORAGE_KEY_TYPE_PVPINFOS;
std::string key(Versus::Field field) { return std::to_string(field); }

struct Change : FieldChanges<Versus::Field> {
  void add(std::initializer_list<Versus::Field> fields, int value = 1) {
    for (Versus::Field field : fields) set(field, base::addSaturating(get(field), value));
  }
  void extendStreak(Versus::Field current, Versus::Field highest, Versus::Field ended) {
    // `current` must grow before it is compared: with a current and a highest streak of 4, both
    // become 5.
    add({current});
    set(highest, std::max(get(highest), get(current)));
    clear({ended});
  }
};

enum Result { Won, Lost };  // values of "IsWinner"; any other means a draw

}  // namespace

// A negative stored time reads as 0, which `startWeek` takes as "nothing recorded yet".
std::int64_t Versus::time(Field field) {
  return std::max<std::int64_t>(Player::record(kRecord)[key(field)].integer(), 0);
}
int Versus::number(Field field) { return toInt(Player::record(kRecord)[key(field)]); }
// The stored values outlive midnight. They are hidden here until the next result or a new week
// clears them.
int Versus::today(Field field) { return Calendar::isToday(getPVPLastRestoreTime()) ? number(field) : 0; }
void Versus::set(Field field, std::int64_t value) {
  Player::change(kRecord, [&](Value& record) { record.set(key(field), value); });
}
void Versus::wear(Field kind, int show) {
  Player::MinorChange choice;
  set(kind, show);
}
// The record keeps the missing costume's id; only the returned value falls back.
int Versus::worn(Field kind, int defaultShow) {
  int show = number(kind);
  return tables::ItemPropertyManager::ITEM_PROPERTY_DICT.contains(show) ? show : defaultShow;
}

// --- results ---

static Value ownEntry(const Value& room) {
  for (const Value& entry : room["Players"].items())
    if (entry["JoinData"] && entry["JoinData"]["userID"].text() == Player::getOnlineUserID()) return entry;
  return {};
}

static void recordResult(Value& record, const Value& own) {
  using enum Versus::Field;
  Change versus{{record}};
  // This has to precede the additions: after 3 battles yesterday, today's first one must count as
  // 1, not 4.
  if (!Calendar::isToday(Versus::getPVPLastRestoreTime())) versus.clear({TodayBattleCount, ScoreToday});
  versus.add({ScoreTotal, ScoreWeek, ScoreToday}, toInt(own["RewardScore"]));
  versus.add({BattleCountTotal, CurrentWeekBattleCount, TodayBattleCount});
  // A missing "IsWinner" reads as -1 and so counts as a draw, which ends both streaks.
  switch (own["IsWinner"].integer(-1)) {
    case Won:
      versus.add({WinCountTotal});
      versus.extendStreak(WinningStreakCurrent, WinningStreakHighest, LosingStreakCurrent);
      break;
    case Lost:
      versus.add({LoseCountTotal});
      versus.extendStreak(LosingStreakCurrent, LosingStreakHighest, WinningStreakCurrent);
      break;
    default:
      versus.add({DrawCountTotal});
      versus.clear({WinningStreakCurrent, LosingStreakCurrent});
  }
  versus.set(LastRestoreTime, Calendar::milliseconds());
}

void Versus::setPVPBattleResultInfos(Value& room) {
  if (!Player::account()) return;
  // The mark in `room` makes repeated calls with the same match count it once.
  if (!room[PVP_BATTLE_FINISHED].boolean() || room[PVP_BATTLE_RESULT_ROOM_INFO_RECORDED].boolean()) return;
  Value own = ownEntry(room);
  // If the player isn't among the room's players, the room stays unmarked and nothing is recorded.
  if (!own) return;
  room.set(PVP_BATTLE_RESULT_ROOM_INFO_RECORDED, true);
  platform::Store::BatchWrite batch;
  // Must run before `recordResult`, which sets `LastRestoreTime` to now and would hide the change
  // of week. Run afterwards, it could also clear the score just added.
  startWeek();
  Player::change(kRecord, [&](Value& record) { recordResult(record, own); });
  calculatePlayerPVPLevel();
  uploadScores();
}

void Versus::uploadScores() {
  auto upload = [](int ranking, int score, int battles) {
    // Without battles there is no score to rank, as in a week that has just begun.
    if (battles > 0) Player::onlineUserData->uploadScores(ranking, score, battles);
  };
  upload(Player::STORAGE_KEY_PVP_RANK_TOTAL_SCORE, getPVPScoreTotal(), getPVPBattleCountTotal());
  upload(Player::STORAGE_KEY_PVP_RANK_WEEKLY_SCORE, getPVPScoreWeek(), getPVPCurrentWeekBattleCount());
}

void Versus::calculatePlayerPVPLevel() {
  int previousLevel = getPVPScoreLevel();
  auto rank = tables::PVPLevelDataManager::calculatePlayerPVPLevel(previousLevel, getPVPScoreTotal());
  if (!Player::exists() || !rank.risen) return;
  platform::Store::BatchWrite batch;
  // Stored before the event below is sent, because the medal check that listens to it reads this
  // level.
  setPVPScoreLevel(rank.level);
  externalServices().statis->submitPvPLevel(rank.level);
  ui().versusRankRose(previousLevel);
  Items::receive(rank.awards);
  Player::send(EVENT_PVP_LEVEL_ROSE, rank.level);
}

// --- costumes and weeks ---

void Versus::wearDefaultShows() {
  if (number(SceneShowID) <= 0) setPVPSceneShowID(PVP_DEFAULT_SCENE_SHOW_ID);
  if (number(CharacterShowID) <= 0)
    setPVPCharacterShowID(
        core::MathUtil::tenThousandsRandomProbability(5000) ? PVP_DEFAULT_CHARACTER_SHOW_MALE_ID
                                                            : PVP_DEFAULT_CHARACTER_SHOW_FEMALE_ID);
  // Any id below the default one is replaced, not just 0.
  if (number(BaseShowID) < PVP_DEFAULT_FLOWER_SHOW_ID) setPVPBaseShowID(PVP_DEFAULT_FLOWER_SHOW_ID);
  // Both default characters are given, whichever is worn. The count check keeps repeated calls
  // from adding more.
  for (int show :
       {PVP_DEFAULT_SCENE_SHOW_ID, PVP_DEFAULT_CHARACTER_SHOW_MALE_ID, PVP_DEFAULT_CHARACTER_SHOW_FEMALE_ID,
        PVP_DEFAULT_FLOWER_SHOW_ID})
    if (Items::getItemCount(show) < 1) Items::addItem(show, 1);
}

void Versus::startWeek() {
  std::int64_t last = getPVPLastRestoreTime(), now = Calendar::milliseconds();
  int weeks = last > 0 ? Calendar::weeksPassed(last, now) : 0;
  if (weeks == 0) return;
  Player::MinorChange change;
  Player::change(kRecord, [&](Value& record) {
    Change versus{{record}};
    // Read before `ScoreWeek` is cleared below. If 1 week has passed, a score of 120 becomes last
    // week's score; after 3 weeks it is 0, since the week just before this one had no results.
    versus.set(ScoreLastWeek, weeks == 1 ? versus.get(ScoreWeek) : 0);
    versus.clear({ScoreWeek, ScoreLastWeekRank, CurrentWeekBattleCount, TodayBattleCount, ScoreToday});
    // Makes further calls in the same week do nothing.
    versus.set(LastRestoreTime, now);
  });
}

}  // namespace profile
