#pragma once
// Ends the battle when a base is destroyed, when the time is over, or when the goals on the board are met. After a
// defeat, the player can pay diamonds to continue.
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

  explicit WinLossManager(Battle& battle);

  int levelTimeLimit() const { return limit_; }       // in seconds; 0: none
  int curTimeTotal() const { return curTimeTotal_; }  // how much of the time limit has passed, in ms
  void increaseTimeRemain(int milliseconds);
  // For each goal, how many gems or back boards the player has cleared, and how many are needed.
  std::vector<std::pair<int, int>> goals() const;
  bool areGoalsMet() const;  // the player wins at the end of this turn; false if the level has no such goals

  Result result() const { return result_; }
  bool isVictory() const;  // the player has won a battle of the campaign; the screen celebrates no others
  const WinAward& winAward() const { return winAward_; }
  const RunResult& run() const { return run_; }  // result of a challenge run, once it is over
  void playerWin() { decide(Result::Won); }
  void playerLoss() { decide(Result::Lost); }
  void decide(Result result);  // sets the result, unless there already is one
  bool doRebornHandle();       // pays and continues; false: not lost, or too few diamonds

  void tick(int milliseconds);
  void onTurnEnded();

 private:
  void judgeBattleWinOrLoseWhenTimeout();
  void settleWin();
  void settleRun();
  void gamePlayOn();

  Battle& battle_;
  const tables::WinRequirementData& requirement_;
  int limit_, curTimeTotal_ = 0;
  Result result_ = Result::None;
  WinAward winAward_;
  RunResult run_;
};

}  // namespace battle
