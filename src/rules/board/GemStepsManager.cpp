/*
 * Keeps the moves left between 0 and the level's maximum and reports the result; without a limit,
 * changes do nothing.
 */
#include "rules/board/GemStepsManager.h"

#include "rules/board/GemMapData.h"

namespace board {

GemStepsManager::GemStepsManager(GemMapData& board)
    : board_(board), maxSteps_(board.arena.scene().canHandleStep), stepsLeft_(maxSteps_) {}

void GemStepsManager::change(int left) {
  if (!isGemStepsLimit()) return;
  stepsLeft_ = std::clamp(left, 0, maxSteps_);
  board_.arena.send(SYNC_GEM_STEPS_CHANGED, stepsLeft_);
}

void GemStepsManager::makeGemStepsChange(int count, base::Point from) {
  board_.show({.what = GemEffect::MovesGained, .point = from, .kind = count});
  // The sum uses the moves left on arrival, so moves spent during the flight still count.
  board_.arena.boardTime.after(GemEffect::kMoveFlight, [this, count] { increaseGemSteps(count); });
}

}  // namespace board
