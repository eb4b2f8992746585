#include "rules/board/GemStepsManager.h"

#include "rules/board/GemMapData.h"

namespace board {

GemStepsManager::GemStepsManager(GemMapData& board)
    : board_(board), most_(board.arena.scene().canHandleStep), left_(most_) {}

void GemStepsManager::change(int left) {
  if (!isGemStepsLimit()) return;
  left_ = std::clamp(left, 0, most_);
  board_.arena.send(SYNC_GEM_STEPS_CHANGED, left_);
}

void GemStepsManager::makeGemStepsChange(int count, base::Point from) {
  board_.show({.what = GemEffect::MovesComeBack, .point = from, .kind = count});
  board_.arena.boardTime.after(GemEffect::kMoveFlight, [this, count] { increaseGemSteps(count); });
}

}  // namespace board
