#pragma once
// The player's record of the challenge "Clean Sweep Go!Go!": the level, the chosen items, and the scores and number of
// runs in each mode. Modes are numbered from 0 to 7.
#include <optional>
#include <vector>

#include "rules/profile/Player.h"

namespace profile {

class Challenge {
 public:
  static int getVSChallengeLevel();
  static void setVSChallengeLevel(int level);
  static int getVSChallengeExp();
  static void setVSChallengeExp(int exp);
  static std::vector<int> getVSChallengeItemSelected();
  static void setVSChallengeItemSelected(const std::vector<int>& items);

  enum Field {  // the numbers are the keys in each mode's entry
    ScoreWeek = 1,
    ScoreLastWeek = 2,
    ScoreLastWeekRank = 3,
    ScoreWeekChampionCount = 4,
    ScoreHighest = 5,
    CountTotal = 6,
    CountToday = 7,
    CountCurWeek = 8,
    LastRestoreTime = 9,  // in ms
    IsOpen = 10,
    IsWeekNew = 11,
  };
  static int getVSChallengeScoreWeek(int mode) { return number(mode, ScoreWeek); }
  static int getVSChallengeCountCurWeek(int mode) { return number(mode, CountCurWeek); }
  static int getVSChallengeScoreLastWeek(int mode) { return number(mode, ScoreLastWeek); }
  static int getVSChallengeScoreHighest(int mode) { return number(mode, ScoreHighest); }
  static int getVSChallengeCountTotal(int mode) { return number(mode, CountTotal); }
  static int getVSChallengeCountToday(int mode);
  static std::int64_t getVSChallengeLastRestoreTime(int mode) { return field(mode, LastRestoreTime).integer(); }
  static bool getVSChallengeIsOpen(int mode) { return !field(mode, IsOpen).isNone(); }
  static void setVSChallengeIsOpen(int mode) { set(mode, IsOpen, 1); }
  static bool getVSChallengeIsWeekNew(int mode) { return number(mode, IsWeekNew, 1) == 1; }
  static void setVSChallengeIsWeekNew(int mode, int flag) { set(mode, IsWeekNew, flag); }
  static void set(int mode, Field field, std::int64_t value);

  // Not called by the game today.
  static int getVSChallengeScoreLastWeekRank(int mode) { return number(mode, ScoreLastWeekRank); }
  static int getVSChallengeScoreWeekChampionCount(int mode) { return number(mode, ScoreWeekChampionCount); }

  static constexpr int kOfferedMode = 0;  // the mode that the menu offers
  static void setVSChallengeResultInfos(int mode, int score, int milliseconds = 0);
  static void uploadScore(int mode);  // to the ranking
  static int getVSChallengeExpObtainedAfterBattle(int level);
  static void calculatePlayerChallengeLevel();  // if there is enough experience, raises the level and gives awards
  static int getStorageVSChallengeRankKey(int mode, bool isNewFormat = false);  // the mode's ranking, or -1
  // If a new week has begun, sets `ScoreLastWeek` to the score of the week before, and clears the other weekly values.
  // This only applies to `kOfferedMode`.
  static void startWeek();

  // Best results in the old format, from the first version of the challenge.
  struct VsInfo {
    int ranking, points, continueTime, time;
  };
  static std::optional<VsInfo> getVsInfo(int mode);
  // The best score of a mode in the old format. If `mode` is 30000 plus one of the modes from 0 to 7, returns that
  // mode's best score of the current week.
  static int getVsScore(int mode);
  // Returns whether the result beats an earlier one. Not called by the game today.
  static bool setVsOpen(int mode, const VsInfo& result);

 private:
  static base::Value field(int mode, Field field);
  static int number(int mode, Field name, int fallback = 0) { return toInt(field(mode, name), fallback); }
};

}  // namespace profile
