#pragma once
// The player's versus record: scores, ranks, streaks and costumes. It also has the hearts, as `ActionPoints`.
#include "rules/profile/Player.h"

namespace profile {

class Versus {
 public:
  static constexpr int PVP_DEFAULT_SCENE_SHOW_ID = 10000, PVP_DEFAULT_CHARACTER_SHOW_MALE_ID = 11000,
                       PVP_DEFAULT_CHARACTER_SHOW_FEMALE_ID = 11100, PVP_DEFAULT_FLOWER_SHOW_ID = 12000;

  enum Field {  // the numbers are the keys in the record
    CharacterShowID = 0,
    SceneShowID = 1,
    BaseShowID = 2,
    ScoreTotal = 3,
    ScoreTotalRank = 4,
    ScoreWeek = 5,
    ScoreLastWeek = 6,
    ScoreLastWeekRank = 7,
    WeekChampionCount = 8,
    WinCountTotal = 9,
    LoseCountTotal = 10,
    DrawCountTotal = 11,
    WinningStreakHighest = 12,
    LosingStreakHighest = 13,
    WinningStreakCurrent = 14,
    LosingStreakCurrent = 15,
    BattleCountTotal = 16,
    ActionPoints = 17,
    ActionPointsChangeTime = 18,  // in seconds
    CurrentWeekBattleCount = 19,
    LastRestoreTime = 20,  // when a result or a new week was last recorded, in ms
    ScoreLevel = 21,
    TodayBattleCount = 22,
    ScoreToday = 23,
    IsHeartOwed = 24,  // only set by earlier versions, see `EnergyManager::addOwedHeart`
  };
  static int getPVPCharacterShowID() { return worn(CharacterShowID, PVP_DEFAULT_CHARACTER_SHOW_FEMALE_ID); }
  static int getPVPSceneShowID() { return worn(SceneShowID, PVP_DEFAULT_SCENE_SHOW_ID); }
  static int getPVPBaseShowID() { return worn(BaseShowID, PVP_DEFAULT_FLOWER_SHOW_ID); }
  static int getPVPScoreTotal() { return number(ScoreTotal); }
  static int getPVPScoreTotalRank() { return number(ScoreTotalRank); }
  static int getPVPScoreWeek() { return number(ScoreWeek); }
  static int getPVPScoreLastWeek() { return number(ScoreLastWeek); }
  static int getPVPScoreLastWeekRank() { return number(ScoreLastWeekRank); }
  static int getPVPWeekChampionCount() { return number(WeekChampionCount); }  // not called by the game today
  static int getPVPWinCountTotal() { return number(WinCountTotal); }
  static int getPVPLoseCountTotal() { return number(LoseCountTotal); }
  static int getPVPDrawCountTotal() { return number(DrawCountTotal); }
  static int getPVPWinningStreakHighest() { return number(WinningStreakHighest); }
  static int getPVPLosingStreakHighest() { return number(LosingStreakHighest); }
  static int getPVPWinningStreakCurrent() { return number(WinningStreakCurrent); }
  static int getPVPLosingStreakCurrent() { return number(LosingStreakCurrent); }
  static int getPVPBattleCountTotal() { return number(BattleCountTotal); }
  static int getPVPActionPoints() { return number(ActionPoints); }
  static std::int64_t getPVPActionPointsChangeTime() { return time(ActionPointsChangeTime); }
  static int getPVPCurrentWeekBattleCount() { return number(CurrentWeekBattleCount); }
  static std::int64_t getPVPLastRestoreTime() { return time(LastRestoreTime); }
  static int getPVPScoreLevel() { return number(ScoreLevel); }
  static int getPVPTodayBattleCount() { return today(TodayBattleCount); }
  static int getPVPScoreToday() { return today(ScoreToday); }
  static bool isHeartOwed() { return number(IsHeartOwed); }
  static void setPVPCharacterShowID(int value) { wear(CharacterShowID, value); }
  static void setPVPSceneShowID(int value) { wear(SceneShowID, value); }
  static void setPVPBaseShowID(int value) { wear(BaseShowID, value); }
  static void setPVPScoreTotalRank(int value) { set(ScoreTotalRank, value); }
  static void setPVPScoreLastWeekRank(int value) { set(ScoreLastWeekRank, value); }
  static void setPVPScoreLevel(int value) { set(ScoreLevel, value); }
  static void set(Field field, std::int64_t value);

  static constexpr const char *PVP_BATTLE_RESULT_ROOM_INFO_RECORDED = "PVP_BATTLE_RESULT_ROOM_INFO_RECORDED",
                              *PVP_BATTLE_FINISHED = "PVP_BATTLE_FINISHED";
  // Records the result of a versus match, including one against the robot, and marks it as recorded in `roomInfo`. Does
  // nothing if the match isn't finished, or was recorded before.
  static void setPVPBattleResultInfos(base::Value& roomInfo);
  static void uploadScores();             // to the rankings
  static void calculatePlayerPVPLevel();  // if the total score suffices, raises the rank and gives awards
  static constexpr core::Event<int> EVENT_PVP_LEVEL_ROSE{"event_pvp_level_rose"};

  static void wearDefaultShows();  // gives the player the default costumes, and wears them if none are chosen yet
  // If a new week has begun, sets `ScoreLastWeek` to the score of the week before, and clears the other weekly values.
  static void startWeek();

 private:
  static void wear(Field kind, int show);
  static int worn(Field kind, int defaultShow);  // returns `defaultShow` if the game no longer has the chosen costume
  static std::int64_t time(Field field);
  static int number(Field field);
  static int today(Field field);  // 0 if the last battle was on another day
};

}  // namespace profile
