#pragma once
// Shows the player a move when asked: two special gems, else a colourful one and a neighbour, else three of a colour.
#include <cstdint>
#include <optional>

#include "rules/board/ModelGem.h"

namespace board {

class GemMapData;

class EyeTipsManager {
 public:
  static constexpr int EYE_CHECK_INTERVAL_TIME = 1000;  // ms of the battle

  explicit EyeTipsManager(GemMapData& board) : board_(board) {}

  bool isReady() const;  // it rests for a moment after each hint
  bool doEyeTips();      // false: nothing is shown. May cost mana all the same

 private:
  using CancelGemGroup = Gems;  // two or three gems, in the order of their roles
  std::vector<CancelGemGroup> specialPairs() const;
  std::vector<CancelGemGroup> colorfulPairs() const;
  std::vector<CancelGemGroup> threes() const;

  GemMapData& board_;
  CancelGemGroup shown_;  // last: shown again as long as it stands
  std::int64_t next_ = 0;
};

}  // namespace board
