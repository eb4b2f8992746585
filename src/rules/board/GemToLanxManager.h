#pragma once
// Turns what is cancelled on the board into troops, blows and magic on the lane.
#include <vector>

#include "rules/arena/Arena.h"

namespace board {

class GemMapData;

class GemToLanxManager {
 public:
  GemToLanxManager(arena::Arena& arena, GemMapData& board) : arena_(arena), board_(board) {}

  // One set or pair. The tally holds the colour where it has one; the point is where troops and blows start from.
  void statisCancelSet(arena::MatchKind matchKind, int color, base::Point point);
  void onCombosChanged(int combos);
  void roundHandler();          // by the battle, at its place in the end of a turn: the troops leave
  void tick(int milliseconds);  // by the board: in some modes they leave each second

 private:
  int level(int tech) const { return arena_.mode.research ? arena_.techs->getTechLevel(tech) : -1; }
  bool chance(int of10000) { return arena_.random.below(10000) < of10000; }

  struct Row;
  static const Row kRows[];
  static const Row& rowOf(int matchKind);

  void queueTroop(const Row& row, int color, base::Point point);
  void castMagic(const Row& row, base::Point point);
  void combosChangeGem(int change);
  bool combosGiveSuper();
  std::vector<int> cancel3Handler();
  void send();

  arena::Arena& arena_;
  GemMapData& board_;
  int threes_ = 0, combos_ = 0;            // sets of three and most combos of this turn
  std::vector<int> summonSoldierTypeArr_;  // troops of larger sets, in the order of play
  int sinceSent_ = 0;                      // ms
};

}  // namespace board
