#pragma once
// Judges a battle: a base falls, time runs out, or the goals on the board are met. A lost one can be taken up again for
// diamonds.
#include <vector>

#include "rules/battle/Career.h"
#include "rules/profile/Codes.h"
#include "rules/tables/DataLanxScene.h"

namespace battle {

class Battle;
enum class Result { None, Won, Lost, Drawn };

class WinLossManager {
 public:
  enum Requirement { BreakBase, HoldOut, CancelCells, BreakBoards };
  static constexpr int kRebornPrice = profile::ItemConst::PLAYER_REVIVE_DIAMOND_COST,
                       kRebornItem = profile::ItemConst::ITEM_ID_PLAYER_REVIVE;
  static constexpr int kFlash = 500;  // ms from a win to its result

  explicit WinLossManager(Battle& battle);

  int levelTimeLimit() const { return limit_; }       // s; 0: none
  int curTimeTotal() const { return curTimeTotal_; }  // ms
  void increaseTimeRemain(int milliseconds);
  // For each goal, how many cells or boards have gone, and how many must go.
  std::vector<std::pair<int, int>> goals() const;

  Result result() const { return result_; }
  const WinAward& winAward() const { return winAward_; }
  const Run& run() const { return run_; }  // of the challenge, once it is over
  void playerWin() { decide(Result::Won); }
  void playerLoss() { decide(Result::Lost); }
  void decide(Result result);  // sets the result; later calls change nothing
  bool doRebornHandle();       // false: the battle isn't lost, or there are too few diamonds

  void tick(int milliseconds);
  void onTurnEnded();

 private:
  bool areGoalsMet() const;
  void judgeBattleWinOrLoseWhenTimeout();
  void settleWin();
  void settleRun();
  void gamePlayOn();

  Battle& battle_;
  const tables::WinRequirementData& requirement_;
  int limit_, curTimeTotal_ = 0;
  Result result_ = Result::None;
  WinAward winAward_;
  Run run_;
};

}  // namespace battle
