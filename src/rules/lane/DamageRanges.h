#pragma once
// Carries out an attack: after its delay, the units in its range are hurt or healed, and can be knocked back.
#include "rules/lane/AttackRanges.h"

namespace lane {

struct AttackOptions {
  bool isBullet = false;  // a bullet has already hit, so `atkDelay` doesn't apply
  // Units are knocked back if `knocksBack` is set, or if the attacker has `isAtkKnockBack`. `forbiddenSelfKnockBack`
  // ignores the attacker's setting.
  bool knocksBack = false, forbiddenSelfKnockBack = false;
};

struct DamageRanges {
  static void toAttack(ModelLanx& attacker, const AttackRanges::Targets& targets, AttackOptions options = {});
};

}  // namespace lane
