#pragma once
// Finds the units that a unit can attack now. `atkRangeType` in its stats selects the rule.
#include <vector>

#include "rules/lane/ModelLanx.h"

namespace lane {

struct AttackRanges {
  using Targets = std::vector<base::Ref<ModelLanx>>;  // the main target normally comes first

  // Whether the unit stops to attack. Units call this in each tick, so it is faster than `targetsInRange`.
  static bool hasTargetInRange(const ModelLanx& owner);
  static Targets targetsInRange(const ModelLanx& owner);
};

}  // namespace lane
