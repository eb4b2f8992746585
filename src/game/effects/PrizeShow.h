#pragma once
#include "rules/rewards/Grant.h"

namespace effects {

// What was just given: an icon flies home each moment, the last one with a tip on all of it, then won looks pop up. It
// outlives whoever gave it.
struct PrizeShow {
  static void show(const rewards::Prize& prize, std::function<void()> over);
};

}  // namespace effects
