#pragma once
// What the difficulty mode does to a battle: global factors that the lane multiplies in. "Plants" is the left side, the
// computer's; "zombies" is the right one, the player's.

namespace profile {

struct PlayerDifficultyMode {
  inline static double PLANTS_HP_DIFFICULTY_RATIO = 1, PLANTS_HURT_DAMAGE_DIFFICULTY_RATIO = 1,
                       PLANTS_BASE_DIRECT_DAMAGE_DIFFICULTY_RATIO = 1, ZOMBIES_HP_DIFFICULTY_RATIO = 1,
                       ZOMBIES_HURT_DAMAGE_DIFFICULTY_RATIO = 1, ZOMBIES_BASE_DIRECT_DAMAGE_DIFFICULTY_RATIO = 1,
                       MODEL_ALL_SPEED_DIFFICULTY_RATIO = 1;

  static void resetGameDifficulty(double ratio = 1);  // of the profile's mode, with a stage level's own factor
  static void forceToStandardPVPDifficulty();
  static void forceToStandardChallengeDifficulty();
};

}  // namespace profile
