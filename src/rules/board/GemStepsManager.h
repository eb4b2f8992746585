#pragma once
// Counts the moves that are left, in levels that limit them. Only swaps that make a match cost a move.
#include "base/Geometry.h"
#include "rules/arena/Arena.h"

namespace board {

class GemMapData;

class GemStepsManager {
 public:
  static constexpr core::Event<int> SYNC_GEM_STEPS_CHANGED{"syncgemstepschanged"};  // moves left

  explicit GemStepsManager(GemMapData& board);

  bool isGemStepsLimit() const { return maxSteps_ > 0; }
  int curGemSteps() const { return stepsLeft_; }
  int maxGemSteps() const { return maxSteps_; }
  bool canMove() const { return !isGemStepsLimit() || stepsLeft_ > 0; }

  void increaseGemSteps(int count) { change(stepsLeft_ + count); }
  void decreaseGemSteps(int count) { change(stepsLeft_ - count); }
  // Gives the player moves: they fly from `from` to the counter, which then increases, up to `maxGemSteps`.
  void makeGemStepsChange(int count, base::Point from);

 private:
  void change(int left);

  GemMapData& board_;
  int maxSteps_, stepsLeft_;
};

}  // namespace board
