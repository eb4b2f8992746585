#pragma once
// Finds the units that a unit can attack now. `atkRangeType` in its stats selects the rule.
#include <vector>

#include "rules/lane/ModelLanx.h"

namespace lane {

struct AttackRanges {
  using Targets = std::vector<base::Ref<ModelLanx>>;  // the main target comes first

  // Cheaper than `targetsInRange`, since it is called in every tick.
  static bool hasTargetInRange(const ModelLanx& owner);
  static Targets targetsInRange(const ModelLanx& owner);
};

}  // namespace lane
