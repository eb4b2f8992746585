#pragma once
// The list of all hazards. They handle the end of a turn and draw random numbers in this order, so add new ones at the
// end. Otherwise the same seed would give a different battle.
#include <memory>

#include "rules/hazards/Hazard.h"

namespace hazards {

struct Entry {
  std::span<const Hazard::Kind> kinds;
  std::unique_ptr<Hazard> (*make)(arena::Arena&, board::GemMapData&);
};
std::span<const Entry> entries();

}  // namespace hazards
