#include "rules/battle/WinLossManager.h"

#include "rules/battle/Battle.h"

namespace battle {

WinLossManager::WinLossManager(Battle& battle) : battle_(battle), requirement_(battle.scene().winRequirementData) {
  limit_ = battle.run ? battle.run->seconds : battle.mode.seconds ? battle.mode.seconds : requirement_.time;
}

std::vector<std::pair<int, int>> WinLossManager::goals() const {
  std::vector<std::pair<int, int>> goals;
  if (requirement_.type == CancelCells)
    for (const auto& cells : requirement_.appointCellTypes)
      goals.push_back({battle_.statistics.getCancelGemByType(cells.type), cells.countRequire});
  if (requirement_.type == BreakBoards)
    for (const auto& boards : requirement_.appointBackBoards)
      goals.push_back({battle_.statistics.getCancelBackBoardByType(boards.type), boards.countRequire});
  return goals;
}

bool WinLossManager::areGoalsMet() const {
  auto all = goals();
  return !all.empty() && std::all_of(all.begin(), all.end(), [](auto& goal) { return goal.first >= goal.second; });
}

void WinLossManager::onTurnEnded() {
  if (areGoalsMet()) playerWin();
}

void WinLossManager::increaseTimeRemain(int milliseconds) { curTimeTotal_ = std::max(0, curTimeTotal_ - milliseconds); }

void WinLossManager::tick(int milliseconds) {
  if (result_ != Result::None) return;
  curTimeTotal_ += milliseconds;
  // The room ends a match between two players when its time is up. If its message doesn't arrive, this device ends the
  // battle itself 25 s later. That leaves time to notice a lost connection first, which takes up to 21 s.
  constexpr int kExtraSeconds = 25;
  int last = battle_.hooks.onBaseFell ? limit_ + kExtraSeconds : limit_;
  if (limit_ > 0 && curTimeTotal_ / 1000 >= last) judgeBattleWinOrLoseWhenTimeout();
}

void WinLossManager::judgeBattleWinOrLoseWhenTimeout() {
  if (battle_.mode.kind == Mode::Robot || battle_.mode.kind == Mode::Online) return decide(Result::Drawn);
  decide(areGoalsMet() || requirement_.type == HoldOut ? Result::Won : Result::Lost);
}

void WinLossManager::decide(Result result) {
  if (result_ != Result::None) return;
  result_ = battle_.run ? Result::Won : result;  // a challenge run always counts as won
  battle_.powers.cancelKnockHammer();            // a held hammer would keep the lane paused
  battle_.pause(PauseReason::Result, Board | Rest);
  bool isWon = result_ == Result::Won, isVersus = battle_.mode.isVersus();
  if (isWon || isVersus) battle_.board->end();  // after a defeat, the player may continue on it
  if (battle_.run)
    settleRun();
  else if (isWon && !isVersus)
    settleWin();
  if (result_ == Result::Lost && !isVersus) battle_.career->logLoss(battle_.options.stage, battle_.options.level);
  battle_.send(lane::SYNC_HELL_DOOR_JOKER_ACTION, isWon ? lane::Joker::PlayerWon : lane::Joker::PlayerLost);
  // After a victory outside versus play, the lane still runs for a moment, while units die. Otherwise all units stop
  // immediately.
  constexpr int kResultDelayMs = 500;
  battle_.laneTime.after(isWon && !isVersus ? kResultDelayMs : 0, [this] {
    battle_.pause(PauseReason::Result);
    battle_.send(Battle::SYNC_OPEN_FORM_BATTLE_RESULT, result_);
  });
}

bool WinLossManager::isVictory() const { return result_ == Result::Won && battle_.mode.kind == Mode::Campaign; }

void WinLossManager::settleWin() {
  battle_.lane->doAllUnitsDead(Side::Left);
  if (battle_.mode.kind != Mode::Campaign) return;
  winAward_ = battle_.career->saveWin(
      battle_.options.stage, battle_.options.level, battle_.starsWon(), battle_.scene().awardCP);
}

// All units that are still on the lane die first, since their deaths can give points, too.
void WinLossManager::settleRun() {
  for (Side side : {Side::Left, Side::Right}) battle_.lane->doAllUnitsDead(side);
  const auto& special = battle_.hazards->special;
  int score = special ? special->score.score() : 0, time = special ? special->totalTime() : 0;
  run_ = battle_.career->saveRun(battle_.options.stage, battle_.options.level, score, time);
}

bool WinLossManager::doRebornHandle() {
  if (result_ != Result::Lost || !battle_.career->pay(kRebornPrice, kRebornItem)) return false;
  gamePlayOn();
  return true;
}

void WinLossManager::gamePlayOn() {
  constexpr int kBeforeFlower = 663;
  if (requirement_.type != HoldOut) curTimeTotal_ = 0;
  result_ = Result::None;
  battle_.refillBase();
  auto* enemyBase = battle_.lane->baseOf(Side::Left);
  if (enemyBase->hp() <= 0) enemyBase->setHp(1);  // it was destroyed as well, so the player has to hit it once more
  battle_.board->steps.increaseGemSteps(battle_.board->steps.maxGemSteps());
  battle_.cast({.magic = profile::MagicConst::MAGIC_ID_REBORN, .target = Cell{0, kBeforeFlower}});
  battle_.send(lane::SYNC_HELL_DOOR_JOKER_ACTION, lane::Joker::Idles);
  battle_.resume(PauseReason::Result);
}

}  // namespace battle
