#pragma once
// Turns matches on the board into soldiers, damage and magic on the lane.
#include <vector>

#include "rules/arena/Arena.h"

namespace board {

class GemMapData;

class GemToLanxManager {
 public:
  GemToLanxManager(arena::Arena& arena, GemMapData& board) : arena_(arena), board_(board) {}

  // Handles one match, or a swapped pair of special gems. Soldiers and damage fly to the lane from `point`.
  void statisCancelSet(arena::MatchKind matchKind, int color, base::Point point);
  void onCombosChanged(int combos);
  // Called by `Battle::endTurn`. Sends this turn's soldiers to the lane, unless `tick` sends them.
  void roundHandler();
  // Called by the board. In modes with `sendsTroopsEachSecond`, it sends the soldiers every second.
  void tick(int milliseconds);

 private:
  int level(int tech) const { return arena_.mode.research ? arena_.techs->getTechLevel(tech) : -1; }
  bool chance(int of10000) { return arena_.random.below(10000) < of10000; }

  struct Row;
  static const Row kRows[];

  void queueTroop(const Row& row, int color, base::Point point);
  void castMagic(const Row& row, base::Point point);
  void combosChangeGem(int change);
  bool combosGiveSuper();
  std::vector<int> cancel3Handler();
  void sendSoldiers();

  arena::Arena& arena_;
  GemMapData& board_;
  // The matches of three since soldiers were last sent, and the highest number of combos in this turn.
  int matchesOfThree_ = 0, highestCombos_ = 0;
  std::vector<int> summonSoldierTypeArr_;  // soldiers from larger matches, in the order of the matches
  int timeSinceSent_ = 0;                  // ms since soldiers were last sent, if they are sent every second
};

}  // namespace board
