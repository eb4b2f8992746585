#pragma once
// When a hazard comes: first at its start, then after every interval, in ms or turns. One at most in a step: what a
// long step has passed over comes in the next ones.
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
