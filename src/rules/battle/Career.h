#pragma once
// What a battle reads from the player's profile, and what its result changes there. A battle in a test has none.
#include <optional>

#include "base/Object.h"
#include "rules/battle/StatisticsManager.h"

namespace battle {

struct WinAward {
  int gold = 0;
  std::optional<std::pair<int, int>> opened;  // stage and level that the win has opened
  bool challengeOpened = false;
};

// A run of the challenge, as it was booked.
struct Run {
  int stage = 0, level = 0;  // where it was fought
  int score = 0;             // with the bonus
  int levelBefore = 0, expBefore = 0, expGained = 0;
  int points = 0;  // the score without the bonus
};

class Career : public base::Object {
 public:
  virtual int itemCount(int /*item*/) const { return 0; }
  virtual void useItem(int /*item*/) {}
  virtual void unitMet(int /*kind*/) {}

  virtual WinAward won(int /*stage*/, int /*level*/, int /*stars*/, int /*awardCP*/) { return {}; }
  virtual void lost(int /*stage*/, int /*level*/) {}
  virtual Run ran(int stage, int level, int points, int /*milliseconds*/) {
    return {.stage = stage, .level = level, .score = points, .points = points};
  }
  virtual void left(const StatisticsManager&) {}                      // for the menu or the next battle
  virtual bool pay(int /*diamonds*/, int /*item*/) { return false; }  // false: there are too few, and none were taken
};

// In the player's profile. All that one call changes is saved together.
class PlayerCareer : public Career {
 public:
  int itemCount(int item) const override;
  void useItem(int item) override;
  void unitMet(int kind) override;
  WinAward won(int stage, int level, int stars, int awardCP) override;
  void lost(int stage, int level) override;
  Run ran(int stage, int level, int points, int milliseconds) override;
  void left(const StatisticsManager& statistics) override;
  bool pay(int diamonds, int item) override;

  static void settleRun();  // one that was cut short by the program's end counts, without points or a new level

  static int goldAward(int awardCP, int wins);  // with this one

  // What the last win has opened, for the menu to show. An opened stage is shown again after each start of the program
  // until something is won there.
  inline static std::optional<std::pair<int, int>> lastOpened;
  static void recallOpened();
};

}  // namespace battle
