#pragma once
// The consequences of a hazard or a wish: a reward if the player masters it, a punishment if not.
#include "rules/arena/Arena.h"

namespace hazards {

using Enemies = std::vector<tables::EnemyRandomType>;

struct Outcome {
  int failureDamage = 0;   // damage to the player's base
  Enemies failureEnemies;  // one of them appears, chosen at random by weight
  int successSoldier = 0;  // type of the soldier that the player gets as a reward; 0: none

  Outcome(int damage, Enemies enemies, int reward)
      : failureDamage(damage), failureEnemies(std::move(enemies)), successSoldier(reward) {}
  explicit Outcome(const tables::HazardData& hazard)
      : Outcome(hazard.failureDamage, hazard.failureEnemies, hazard.successSoldier) {}

  void reward(arena::Arena& arena, arena::Spot from) const;
  void punish(arena::Arena& arena, arena::Spot from) const;
  void sufferDamage(arena::Arena& arena, arena::Spot from) const;  // only the damage, no enemy
};

// For hazards that lessons create. A lesson chooses one of three lists of enemies, by a number from 0 to 2. For other
// numbers, the list is empty.
Enemies defaultFailureEnemies(int index);

}  // namespace hazards
