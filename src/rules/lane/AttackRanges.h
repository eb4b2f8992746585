#pragma once
// Whom a unit may attack at this moment, by the shape that its record names.
#include <vector>

#include "rules/lane/ModelLanx.h"

namespace lane {

struct AttackRanges {
  using Targets = std::vector<base::Ref<ModelLanx>>;  // the main one first

  static bool hasTargetInRange(const ModelLanx& owner);  // asked in every tick
  static Targets targetsInRange(const ModelLanx& owner);
};

}  // namespace lane
