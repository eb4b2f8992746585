#pragma once
// Base class of hazards, with which a level disturbs the player's board. Each hazard overrides the functions that it
// needs, and returns a `Kind` for each keyword that levels can use. `All.cpp` lists all hazards.
#include <functional>
#include <span>
#include <string_view>

#include "rules/board/GemMapData.h"
#include "rules/hazards/Outcome.h"

namespace hazards {

// A success of the player: a cured flu, a removed mirage, a broken back board or a granted wish. The special rules of
// some levels give points for it.
enum class Success { Influenza, Mirage, BackBoard, Wish };

class Hazard {
 public:
  struct Kind {
    enum Clock { Time, Turns };
    std::string_view keyword;  // in `levels.tsv`
    const char* element;       // name of its element in the compiled level
    Clock clock;               // unit of its start, interval and duration
    // Attributes of the element, each with the option in `levels.tsv` that sets it: "round=for hp=hp" means that the
    // option `for` sets `round`. Every hazard also has start, interval and ratio, which aren't listed. The option
    // `n=2-4` sets "least" to 2, "most" to 4 and "most+" to 5.
    std::string_view attributes;
    void (*trigger)(Hazard&, const tables::HazardData&);  // makes the hazard happen; see `triggerWith`
    std::string_view choices = {};                        // values that the option `kind=` accepts
    std::string_view untimed = {};                        // those that don't need the option `for=`
    // Name of a child element that lists the values of `kind=`. It comes before the list of enemies.
    const char* list = nullptr;
    // Name of that list's entries, one per value. Null: the list stays empty.
    const char* entry = nullptr;
  };

  Hazard(arena::Arena& arena, board::GemMapData& board) : arena_(arena), board_(board) {}
  virtual ~Hazard() = default;

  // The battle calls these functions. `Arena` explains those that have the same name there.
  virtual void tick(int /*milliseconds*/) {}
  virtual void onTurnEnded() {}
  // A match, a blast or the hammer has hit these cells. If a match contains a special gem that fires, cells in the
  // range of both are reported twice. A hazard that also reacts to neighboring cells has to find those itself.
  virtual void onCellsHit(std::span<const arena::Cell>) {}
  // Whether the player is kept from swapping the gem in this cell. It can still fall, match and be shuffled.
  virtual bool isCellLocked(arena::Cell) const { return false; }
  virtual bool callsHelp(const board::ModelGem&) const { return false; }
  virtual void onGemCleared(int /*color*/) {}
  virtual void onMatchCleared(arena::MatchKind) {}
  virtual void onMatchesFound() {}
  virtual void onCombosChanged(int /*count*/) {}

  // Called when the player has mastered the hazard. `before` counts those of the same kind that were mastered just
  // before it: back boards in the same turn, afflictions by the same matches.
  std::function<void(Success, int before, arena::Spot)> onMastered;

 protected:
  arena::Arena& arena_;
  board::GemMapData& board_;
};

// Turns a member function of a hazard into a plain function for `Kind::trigger`.
template <class Type, void (Type::*trigger)(const tables::HazardData&)>
void triggerWith(Hazard& hazard, const tables::HazardData& data) {
  (static_cast<Type&>(hazard).*trigger)(data);
}

// A flu or a mirage on a gem. It lasts for a limited number of turns.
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
  bool isUncured() const { return !targetGem->isRemoving; }
};
// Sent for each new affliction; its view then reads `roundsLeft`.
inline constexpr core::Event<Affliction&> SYNC_GEM_SICK_ADDED{"sync_gem_sick_added"};

}  // namespace hazards
