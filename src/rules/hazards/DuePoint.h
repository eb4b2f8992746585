#pragma once
// Decides when a hazard happens: first at its start, then after each interval, in ms or turns. Each call of `update`
// reports at most one; if a long step has skipped some, the next calls report them.
#include <cstdint>

#include "rules/tables/DataLanxScene.h"

namespace hazards {

struct DuePoint {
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
