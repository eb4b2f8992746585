#pragma once
// Finds matches: three or more gems of one color in a row, and mirages in the bottom row. Removes their gems, and
// creates special gems for large matches.
#include "rules/arena/Arena.h"
#include "rules/board/ModelGem.h"

namespace board {

class GemMapData;

class CancelManager {
 public:
  // Sent together with `Arena::onMatchesFound`. No code listens to it today.
  static constexpr core::Event<> SYNC_ONCE_CANCEL_OVER_EVENT{"synconcecanceloverevent"};

  explicit CancelManager(GemMapData& board) : board_(board) {}

  // `findCancel` searches the whole board, or after a swap only the rows and columns of the two gems. It returns true
  // if it has begun to remove gems. `canTwoSpecialGemsMatch`: the two gems may also act as a pair, see
  // `Blasts::firePair`.
  bool findCancel() { return search({0, 0}, {GemCoord::rowMax - 1, GemCoord::colMax - 1}); }
  bool findCancel(ModelGem& gem1, ModelGem& gem2, bool canTwoSpecialGemsMatch);
  void reportMatches();

 private:
  struct GemCancelSet {
    int type;
    Gems gems;  // from left to right, or from top to bottom

    base::Point middle() const { return gems[gems.size() / 2]->position(); }
    ModelGem* crossing(const GemCancelSet& other) const;  // the gem that is in both, or null
  };
  using Sets = std::vector<GemCancelSet>;

  bool search(Cell from, Cell to);
  void findRuns(Sets& sets, Cell cell, int down, int right) const;
  void findMirages(Sets& sets) const;
  void cancelSets(Sets sets);
  void cancelWithCrossedSet(const GemCancelSet& set, const GemCancelSet& crossed);
  void cancelAlone(const GemCancelSet& set);
  ModelGem& target(const GemCancelSet& set) const;  // the gem that a special gem replaces
  void makeSpecial(int type, int subType, Cell cell, const Gems& members);
  void remove(const Gems& members);

  GemMapData& board_;
};

}  // namespace board
