#pragma once
// The factors by which a difficulty changes a battle. They are the same for all units of one side.
#include "rules/arena/Side.h"

namespace arena {

struct Difficulty {
  struct Ratios {
    double hp = 1;          // hit points of a new unit
    double hurt = 1;        // damage that units take from attacks
    double siege = 1;       // damage that the base takes from attacks
    double baseDamage = 1;  // damage that the base takes from hazards
    double endurance = 0;   // seconds for which the base withstands even the strongest attack
  };
  Ratios left, right;
  double speed = 1;  // walking and attack speed of both sides

  const Ratios& of(Side side) const { return side == Side::Left ? left : right; }

  // `levelFactor` is the level's `difficultyRatio`, which is 1 in all our levels. It changes only the damage that the
  // player's side takes.
  static Difficulty campaign(bool isBabyMode, double levelFactor = 1) {
    if (isBabyMode) return {{.85}, {1, .5 * levelFactor, .5 * levelFactor, .3 * levelFactor}};
    return {{}, {1, levelFactor, levelFactor, levelFactor}};
  }
  static Difficulty versus() { return {}; }
  static Difficulty challenge() { return {{.2}, {1, .2, .2, .5}, 2}; }
};

}  // namespace arena
