#pragma once
// What a level can do to the player's board. Each hazard is a class of its own, which overrides what it wants to hear,
// and has a row for each kind that levels can name. `All.cpp` lists them.
#include <functional>
#include <span>
#include <string_view>

#include "rules/board/GemMapData.h"
#include "rules/hazards/Outcome.h"

namespace hazards {

// What the player has done; the specials of some stages give points for it.
enum class Success { Influenza, Mirage, BackBoard, Wish };

class Hazard {
 public:
  struct Kind {
    enum Clock { Time, Turns };
    std::string_view word;  // in levels.tsv
    const char* element;    // in the level's file
    Clock clock;            // of its start, interval and length
    // What the file says beside start, interval and chance, and which word of levels.tsv has it: "round=for hp=hp".
    // Of `n` there are "least", "most" and "most+", which is one more.
    std::string_view attributes;
    void (*befall)(Hazard&, const tables::HazardData&);
    std::string_view choices = {};  // what `kind=` may name
    // Name of the element that lists what `kind=` has chosen; it stands before the list of foes.
    const char* list = nullptr;
    // Name of an entry of that list, one for each word of `kind=`; none: the list stays empty.
    const char* entry = nullptr;
  };

  Hazard(arena::Arena& arena, board::GemMapData& board) : arena_(arena), board_(board) {}
  virtual ~Hazard() = default;

  // These functions hear what the arena is told, under the same names.
  virtual void tick(int /*milliseconds*/) {}
  virtual void onTurnEnded() {}
  // A match has struck these cells, or a blast has; a match with a striped cell in it is both. The cells beside them a
  // hazard finds itself.
  virtual void onCellsHit(std::span<const arena::Cell>) {}
  // A locked cell can't be swapped, but falls, matches, and is mixed by a new deal. Where the answer changes, the
  // hazard calls `refreshLocks` of the board.
  virtual bool isCellLocked(arena::Cell) const { return false; }
  virtual void onGemCleared(int /*colour*/) {}
  virtual void onMatchCleared(arena::MatchKind) {}
  virtual void onMatchesFound() {}
  virtual void onCombosChanged(int /*count*/) {}
  virtual void onBoardShuffled() {}

  // Called when the player has mastered the hazard; `before` counts those mastered together with it.
  std::function<void(Success, int before, arena::Spot)> mastered;

 protected:
  arena::Arena& arena_;
  board::GemMapData& board_;
};

// Rows of `Kind` use this as `befall`: it calls a function of the hazard's own class.
template <class Type, void (Type::*befall)(const tables::HazardData&)>
void befalls(Hazard& hazard, const tables::HazardData& data) {
  (static_cast<Type&>(hazard).*befall)(data);
}

// A demon or mirage that sits on a gem for some rounds. Views mark the gem.
struct Affliction : base::Object {
  enum Kind { Influenza, Mirage };

  Affliction(Kind k, board::ModelGem& g, int rounds, Outcome o)
      : kind(k), targetGem(&g), roundLimit(rounds), outcome(std::move(o)) {}

  const Kind kind;
  const base::Ref<board::ModelGem> targetGem;
  const int roundLimit;
  const Outcome outcome;

  int curRound = 0;
  int roundsLeft() const { return roundLimit - curRound; }
  bool isStillSick() const { return !targetGem->isRemoving; }
};
inline constexpr core::Event<Affliction&> SYNC_GEM_SICK_ADDED{"sync_gem_sick_added"};  // views read its rounds

}  // namespace hazards
