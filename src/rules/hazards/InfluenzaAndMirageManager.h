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

  void cancelFound() override;  // gems that are being removed are cured
  void turnEnded() override;

  const std::vector<base::Ref<GemSick>>& sicks() const { return sicks_; }

 private:
  using Sick = base::Ref<GemSick>;
  void add(GemSick::Kind kind, board::ModelGem* gem, int rounds, Outcome outcome);
  void leave(const Sick& sick);
  void fail(const Sick& sick);

  std::vector<Sick> sicks_;
};

}  // namespace hazards
