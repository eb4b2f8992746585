#pragma once
// What follows when the player has met a hazard or a wish, and when not. It is the same for all of them.
#include "rules/arena/Arena.h"

namespace hazards {

using Enemies = std::vector<tables::EnemyRandomType>;

struct Outcome {
  int failureDamage = 0;   // to the player's base
  Enemies failureEnemys;   // one of them comes, by weight
  int successRecover = 0;  // the soldier that the player gets; 0: none

  Outcome(int damage, Enemies enemies, int reward)
      : failureDamage(damage), failureEnemys(std::move(enemies)), successRecover(reward) {}
  explicit Outcome(const tables::HazardData& hazard)
      : Outcome(hazard.failureDamage, hazard.failureEnemys, hazard.successRecoverHP) {}

  void excuteMeetNeeds(arena::Arena& arena, arena::Spot from) const;
  void excuteNoMeetNeeds(arena::Arena& arena, arena::Spot from) const;
  void sufferDamage(arena::Arena& arena, arena::Spot from) const;
};

// The enemies that a guide names by a number from 0 to 2. For other numbers nobody comes.
Enemies getDefaultFailurSummonEnemysSpecified(int index);

}  // namespace hazards
