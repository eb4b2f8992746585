#pragma once
// Counts the combos of a turn: its matches, and a swapped pair (see `Blasts::isPair`). Two matches that cross count as
// one.
#include "engine/core/Event.h"

namespace board {

class GemMapData;

class CombosManager {
 public:
  // Sends the new count. It returns to 0 at the end of a turn.
  static constexpr core::Event<int> SYNC_COMBOS_VIEW_CHANGED{"synccombosviewchanged"};

  explicit CombosManager(GemMapData& board) : board_(board) {}

  int combos() const { return combos_; }
  void addCombos() { change(combos_ + 1); }
  void clearCombos() { change(0); }

 private:
  void change(int count);

  GemMapData& board_;
  int combos_ = 0;
};

}  // namespace board
