#pragma once
// What follows when the player has met a hazard or a wish, and when not. It is the same for all of them.
#include "rules/arena/Arena.h"

namespace hazards {

using Enemies = std::vector<tables::EnemyRandomType>;

struct Outcome {
  int failureDamage = 0;   // to the player's base
  Enemies failureEnemies;  // one of them comes, by weight
  int successSoldier = 0;  // the soldier that the player gets; 0: none

  Outcome(int damage, Enemies enemies, int reward)
      : failureDamage(damage), failureEnemies(std::move(enemies)), successSoldier(reward) {}
  explicit Outcome(const tables::HazardData& hazard)
      : Outcome(hazard.failureDamage, hazard.failureEnemies, hazard.successSoldier) {}

  void reward(arena::Arena& arena, arena::Spot from) const;
  void punish(arena::Arena& arena, arena::Spot from) const;
  void sufferDamage(arena::Arena& arena, arena::Spot from) const;
};

// The enemies that a guide names by a number from 0 to 2. For other numbers nobody comes.
Enemies defaultFailureEnemies(int index);

}  // namespace hazards
