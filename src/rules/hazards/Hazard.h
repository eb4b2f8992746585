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
    const char* list = nullptr;     // before that of the foes
    const char* entry = nullptr;    // of the list, one for each that `kind=` names; none: the list is empty
  };

  Hazard(arena::Arena& arena, board::GemMapData& board) : arena_(arena), board_(board) {}
  virtual ~Hazard() = default;

  // What the arena tells, under its names there.
  virtual void tick(int /*milliseconds*/) {}
  virtual void turnEnded() {}
  virtual void cellsStruck(std::span<const arena::Cell>) {}
  virtual bool isCellLocked(arena::Cell) const { return false; }
  virtual void cellCancelled(int /*colour*/) {}
  virtual void setCancelled(arena::Tally) {}
  virtual void cancelFound() {}
  virtual void combosChanged(int /*count*/) {}
  virtual void gemsDealt() {}

  std::function<void(Success, int before, arena::Spot)> mastered;  // and how many were, together with it

 protected:
  arena::Arena& arena_;
  board::GemMapData& board_;
};

// For the rows: calls the hazard's own function.
template <class Type, void (Type::*befall)(const tables::HazardData&)>
void befalls(Hazard& hazard, const tables::HazardData& data) {
  (static_cast<Type&>(hazard).*befall)(data);
}

// What sits on a gem for some rounds. Views mark the gem.
struct GemSick : base::Object {
  enum Kind { Influenza, Mirage };

  GemSick(Kind k, board::ModelGem& g, int rounds, Outcome o)
      : kind(k), targetGem(&g), roundLimit(rounds), outcome(std::move(o)) {}

  const Kind kind;
  const base::Ref<board::ModelGem> targetGem;
  const int roundLimit;
  const Outcome outcome;

  int curRound = 0;
  int roundsLeft() const { return roundLimit - curRound; }
  bool isSickStillExsit() const { return !targetGem->isRemoving; }
};
inline constexpr core::Event SYNC_GEM_SICK_ADDED{"sync_gem_sick_added"};  // the GemSick; its rounds are read there

}  // namespace hazards
