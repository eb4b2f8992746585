#pragma once
// Decides when a hazard happens: first at its start, then after each interval, in ms or turns. `update` returns true if
// it is due. If it has become due several times since the last call, the next calls return true as well.
#include <cstdint>

#include "rules/tables/DataLanxScene.h"

namespace hazards {

struct HazardTimer {
  std::int64_t total = 0;
  int timesDone = 0;

  bool update(int passed, const tables::HazardData& hazard) {
    total += passed;
    if (total - hazard.start < std::int64_t(timesDone) * hazard.interval) return false;
    ++timesDone;
    return true;
  }
};

}  // namespace hazards
