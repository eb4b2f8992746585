#pragma once
// What a difficulty multiplies: the same for all units and bases of a side.
#include "rules/arena/Side.h"

namespace arena {

struct Difficulty {
  struct Ratios {
    double hp = 1;          // at birth
    double hurt = 1;        // what a unit loses in an attack
    double baseDirect = 1;  // what the board takes from the base
  };
  Ratios left, right;
  double speed = 1;  // of walking and striking, on both sides

  const Ratios& of(Side side) const { return side == Side::Left ? left : right; }

  // The level's own factor reaches only the damage that the player's side takes.
  static Difficulty campaign(bool easy, double level = 1) {
    if (easy) return {{.85, 1, 1}, {1, .5 * level, .3 * level}, 1};
    return {{}, {1, level, level}, 1};
  }
  static Difficulty versus() { return {}; }
  static Difficulty challenge() { return {{.2, 1, 1}, {1, .2, .5}, 2}; }
};

}  // namespace arena
