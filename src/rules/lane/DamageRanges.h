#pragma once
// One blow: when it lands, whom it strikes, and who is knocked back.
#include "rules/lane/AttackRanges.h"

namespace lane {

struct Blow {
  bool isBullet = false;  // it has struck already: no delay
  bool knocksBack = false, forbiddenSelfKnockBack = false;
};

struct DamageRanges {
  static void toAttack(ModelLanx& attacker, const AttackRanges::Targets& targets, Blow blow = {});
};

}  // namespace lane
