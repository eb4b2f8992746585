#pragma once
// Shows the player a possible move on request. It prefers a swap of two special gems. If there is none, it shows a swap
// of a rainbow flower with a neighbor, and otherwise a swap that makes a match.
#include <cstdint>
#include <optional>

#include "rules/board/ModelGem.h"

namespace board {

class GemMapData;

class EyeTipsManager {
 public:
  static constexpr int EYE_CHECK_INTERVAL_TIME = 1000;  // ms between two hints, on the battle's clock

  explicit EyeTipsManager(GemMapData& board) : board_(board) {}

  bool isReady() const;  // false for a second after each hint
  // Shows a hint, which can cost mana. Returns false if none is shown; the mana may be spent even then.
  bool doEyeTips();

 private:
  using CancelGemGroup = Gems;                    // the gems of a move, which are highlighted together
  std::vector<CancelGemGroup> bestMoves() const;  // all moves of the best kind that is possible

  GemMapData& board_;
  CancelGemGroup lastHint_;  // shown again as long as it is possible, and no better kind of move is
  std::int64_t nextHintTime_ = 0;
};

}  // namespace board
