#pragma once
// Afflictions of single gems. A gem with the flu must be cleared in time. A mirage replaces a gem and can't be matched:
// the player removes it with a blast or the hammer, or by letting it fall to the bottom row.
#include "rules/hazards/Hazard.h"

namespace hazards {

class InfluenzaAndMirageManager : public Hazard {
 public:
  using Hazard::Hazard;
  static std::span<const Kind> kinds();

  void addInfluenza(const tables::HazardData& data);
  void makeMirages(const tables::HazardData& data);
  void addInfluenzaDirectly(arena::Cell cell, int rounds, Outcome outcome);
  void makeMiragesDirectly(arena::Cell cell, int rounds, Outcome outcome);

  bool callsHelp(const board::ModelGem& gem) const override;
  void onMatchesFound() override;
  void onTurnEnded() override;

  const std::vector<base::Ref<Affliction>>& active() const { return active_; }

 private:
  using AfflictionRef = base::Ref<Affliction>;
  void add(Affliction::Kind kind, board::ModelGem* gem, int rounds, Outcome outcome);
  void fail(const AfflictionRef& affliction);

  std::vector<AfflictionRef> active_;
};

}  // namespace hazards
