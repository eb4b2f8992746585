#pragma once
// What befalls single gems for some rounds: a demon on one that must be cancelled in time, and a mirage, which only a
// blast or the ground removes.
#include "rules/board/GemMapData.h"
#include "rules/hazards/Outcome.h"

namespace hazards {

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

class InfluenzaAndMirageManager {
 public:
  static constexpr core::Event SYNC_GEM_SICK_ADDED{"sync_gem_sick_added"};  // the GemSick; its rounds are read there

  InfluenzaAndMirageManager(arena::Arena& arena, board::GemMapData& board) : arena_(arena), board_(board) {}

  void addInfluenza(const tables::InfluenzaAIData& data);
  void makeMirages(const tables::MirageAIData& data);
  void addInfluenzaDirectly(arena::Cell cell, int rounds, Outcome outcome);
  void makeMiragesDirectly(arena::Cell cell, int rounds, Outcome outcome);

  void cancelFound();  // who is being removed is cured
  void turnEnded();

  const std::vector<base::Ref<GemSick>>& sicks() const { return sicks_; }
  std::function<void(const GemSick&, int before)> cured;  // and how many of its kind were, in this cancellation

 private:
  using Sick = base::Ref<GemSick>;
  void add(GemSick::Kind kind, board::ModelGem* gem, int rounds, Outcome outcome);
  void leave(const Sick& sick);
  void fail(const Sick& sick);

  arena::Arena& arena_;
  board::GemMapData& board_;
  std::vector<Sick> sicks_;
};

}  // namespace hazards
