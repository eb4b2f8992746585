#pragma once
// What befalls single gems for some rounds: a demon on one that must be cancelled in time, and a mirage, which only a
// blast or the ground removes.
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

  void onMatchesFound() override;  // gems that are being removed are cured
  void onTurnEnded() override;

  const std::vector<base::Ref<Affliction>>& sicks() const { return sicks_; }

 private:
  using Sick = base::Ref<Affliction>;
  void add(Affliction::Kind kind, board::ModelGem* gem, int rounds, Outcome outcome);
  void leave(const Sick& affliction);
  void fail(const Sick& affliction);

  std::vector<Sick> sicks_;
};

}  // namespace hazards
