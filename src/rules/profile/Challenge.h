#pragma once
// The player's challenge record: level, chosen items, and for each mode its scores and runs. Modes count from 0 to 7.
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
  static bool isRunOpen();  // one was paid for and has not been booked: it is under way, or the program was killed
  static void setRunOpen(bool open);

  enum Field {  // as each mode's entry numbers them
    ScoreWeek = 1,
    ScoreLastWeek,
    ScoreLastWeekRank,
    ScoreWeekChampionCount,
    ScoreHighest,
    CountTotal,
    CountToday,
    CountCurWeek,
    LastRestoreTime,  // ms
    IsOpen,
    IsWeekNew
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

  static constexpr int kInPlay = 0;  // the mode that the menu offers
  static void setVSChallengeResultInfos(int mode, int score, int milliseconds = 0);
  static void uploadScore(int mode);  // for the ranks
  static int getVSChallengeExpObtainedAfterBattle(int level);
  static void calculatePlayerChallengeLevel();  // the level that the experience has earned, with its awards
  static int getStorageVSChallengeRankKey(int mode, bool secondSeries = false);  // its score board, or -1
  // Clears the scores of the week when a new one has begun.
  static void startWeek();

  // The best entries of the first challenge screens.
  struct VsInfo {
    int ranking, points, continueTime, time;
  };
  static std::optional<VsInfo> getVsInfo(int mode);
  static int getVsScore(int mode);                        // of a mode from 30000 on the week's best, which medals read
  static bool setVsOpen(int mode, const VsInfo& result);  // whether it is a new best; not called by the game today

 private:
  static const base::Value& field(int mode, Field field);
  static int number(int mode, Field name, int neutral = 0) { return whole(field(mode, name), neutral); }
};

}  // namespace profile
