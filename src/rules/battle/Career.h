#pragma once
// The connection between a battle and the player's profile: through it, the battle reads the player's items and reports
// its result. `Career` itself does nothing, for tests and simulations; `PlayerCareer` uses the profile.
#include <optional>

#include "base/Object.h"
#include "rules/battle/StatisticsManager.h"

namespace battle {

struct WinAward {
  int gold = 0;
  std::optional<std::pair<int, int>> opened;  // stage and level that this win has unlocked
  bool challengeOpened = false;
};

// The result of a challenge run.
struct RunResult {
  int stage = 0, level = 0;
  int score = 0;  // `points` and the bonus of the player's challenge level
  int levelBefore = 0, expBefore = 0, expGained = 0;
  int points = 0;  // the points from the battle
};

class Career : public base::Object {
 public:
  virtual int itemCount(int /*item*/) const { return 0; }
  virtual void useItem(int /*item*/) {}
  virtual void onEnemyMet(int /*kind*/) {}

  virtual WinAward saveWin(int /*stage*/, int /*level*/, int /*stars*/, int /*awardCP*/) { return {}; }
  virtual void logLoss(int /*stage*/, int /*level*/) {}
  virtual RunResult saveRun(int stage, int level, int points, int /*milliseconds*/) {
    return {.stage = stage, .level = level, .score = points, .points = points};
  }
  virtual void onBattleLeft(const StatisticsManager&) {}              // the player has left the battle
  virtual bool pay(int /*diamonds*/, int /*item*/) { return false; }  // false: too few diamonds, so nothing was paid
};

// Reads and changes the player's profile. All changes of one call are saved together.
class PlayerCareer : public Career {
 public:
  int itemCount(int item) const override;
  void useItem(int item) override;
  void onEnemyMet(int kind) override;
  WinAward saveWin(int stage, int level, int stars, int awardCP) override;
  void logLoss(int stage, int level) override;
  RunResult saveRun(int stage, int level, int points, int milliseconds) override;
  void onBattleLeft(const StatisticsManager& statistics) override;
  bool pay(int diamonds, int item) override;

  static int goldAward(int awardCP, int wins);  // `wins` includes the current one

  // The stage and level that the last win has unlocked, which the menu highlights. When a profile is opened,
  // `recallOpened` sets it to the newest stage if the player hasn't won a level there yet.
  inline static std::optional<std::pair<int, int>> lastOpened;
  static void recallOpened();
};

}  // namespace battle
