#pragma once
// The factors by which a difficulty changes a battle. They are the same for all units of one side.
#include "rules/arena/Side.h"

namespace arena {

struct Difficulty {
  struct Ratios {
    double hp = 1;          // hit points of a new unit
    double hurt = 1;        // damage that units and the base take from attacks
    double baseDamage = 1;  // damage that the base takes from hazards
  };
  Ratios left, right;
  double speed = 1;  // walking and attack speed of both sides

  const Ratios& of(Side side) const { return side == Side::Left ? left : right; }

  // `levelFactor` is the level's `difficultyRatio`, which is 1 in all our levels. It changes only the damage that the
  // player's side takes.
  static Difficulty campaign(bool isBabyMode, double levelFactor = 1) {
    if (!isBabyMode) return {.right = {.hurt = levelFactor, .baseDamage = levelFactor}};
    return {.left = {.hp = .85}, .right = {.hurt = .5 * levelFactor, .baseDamage = .3 * levelFactor}};
  }
  static Difficulty versus() { return {}; }
  static Difficulty challenge() { return {.left = {.hp = .2}, .right = {.hurt = .2, .baseDamage = .5}, .speed = 2}; }
};

}  // namespace arena
