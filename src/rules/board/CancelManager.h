#pragma once
// Finds the sets that cancel: three or more of one colour in a row, and mirages that have reached the bottom. Removes
// them and makes the special gems that they earn.
#include "rules/arena/Arena.h"
#include "rules/board/ModelGem.h"

namespace board {

class GemMapData;

class CancelManager {
 public:
  // Told to the views when a search has begun to remove gems. The battle hears `Arena::onMatchesFound` instead.
  static constexpr core::Event<> SYNC_ONCE_CANCEL_OVER_EVENT{"synconcecanceloverevent"};

  explicit CancelManager(GemMapData& board) : board_(board) {}

  // After a swap only the rows and columns of the two are searched, and special ones may act together.
  // True: a wave of removals has begun.
  bool findCancel() { return search({0, 0}, {GemCoord::rowMax - 1, GemCoord::colMax - 1}); }
  bool findCancel(ModelGem& gem1, ModelGem& gem2, bool canTwoSpecialGemsMatch);
  void send();

 private:
  struct GemCancelSet {
    int type;
    Gems gems;  // from left to right, or from above

    base::Point middle() const { return gems[gems.size() / 2]->position(); }
    ModelGem* crossing(const GemCancelSet& other) const;  // the gem that both hold, if any
  };
  using Sets = std::vector<GemCancelSet>;

  bool search(Cell from, Cell to);
  void findRuns(Sets& sets, Cell cell, int down, int right) const;
  void findMirages(Sets& sets) const;
  void cancelSets(Sets sets);
  void cancelWithCrossedSet(const GemCancelSet& set, const GemCancelSet& crossed);
  void cancelAlone(const GemCancelSet& set);
  ModelGem& target(const GemCancelSet& set) const;  // where a special gem appears
  void makeSpecial(int type, int subType, Cell cell, const Gems& members);
  void remove(const Gems& members);

  GemMapData& board_;
};

}  // namespace board
