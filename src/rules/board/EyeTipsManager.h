#pragma once
// Shows the player a possible move on request. It prefers a swap of two special gems. If there is none, it shows a swap
// of a rainbow flower with a neighbor, and otherwise a swap that makes a match. In levels that collect colors, both
// should clear one of these.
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
  // Shows the last hint again while the player makes no move. Its light goes out after 2 s, and some need longer.
  void tick();
  void stopRepeating() { turn_ = kNone; }  // until the player asks for the next hint

 private:
  static constexpr int kNone = -1;
  using CancelGemGroup = Gems;                    // the gems of a move, which are highlighted together
  std::vector<CancelGemGroup> bestMoves() const;  // all moves of the best kind that is possible
  std::vector<CancelGemGroup> specialPairs() const;
  std::vector<CancelGemGroup> colorfulPairs() const;
  std::vector<CancelGemGroup> matchesOfThree() const;
  std::vector<CancelGemGroup> wantedOf(std::vector<CancelGemGroup> moves) const;
  void showHint();

  GemMapData& board_;
  CancelGemGroup lastHint_;  // shown again as long as it is possible, and no better kind of move is
  std::int64_t nextHintTime_ = 0;
  std::int64_t repeatTime_ = 0;
  int turn_ = kNone;  // in which turn the last hint is repeated
};

}  // namespace board
