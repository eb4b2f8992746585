#pragma once
// The one list of all hazards. Its order is that in which turns end for them and chances are drawn, so a new one goes
// last: else every old seed would give another battle.
#include <memory>

#include "rules/hazards/Hazard.h"

namespace hazards {

struct Entry {
  std::span<const Hazard::Kind> kinds;
  std::unique_ptr<Hazard> (*make)(arena::Arena&, board::GemMapData&);
};
std::span<const Entry> entries();

}  // namespace hazards
