#pragma once
// The factors by which a difficulty changes a battle. They are the same for all units of one side.
#include "rules/arena/Side.h"

namespace arena {

struct Difficulty {
  struct Ratios {
    double hp = 1;          // hit points of a new unit
    double hurt = 1;        // damage that units take from attacks
    double baseDamage = 1;  // damage that the base takes from hazards
  };
  Ratios left, right;
  double speed = 1;  // walking and attack speed of both sides

  const Ratios& of(Side side) const { return side == Side::Left ? left : right; }

  // `level` is the level's own factor. It changes only the damage that the player's side takes.
  static Difficulty campaign(bool easy, double level = 1) {
    if (easy) return {{.85, 1, 1}, {1, .5 * level, .3 * level}, 1};
    return {{}, {1, level, level}, 1};
  }
  static Difficulty versus() { return {}; }
  static Difficulty challenge() { return {{.2, 1, 1}, {1, .2, .5}, 2}; }
};

}  // namespace arena
