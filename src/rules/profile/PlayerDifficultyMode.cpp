/*
 * Sets all seven global battle factors on every call, so that none of them keeps a value from an
 * earlier battle with other rules.
 */
#include "rules/profile/PlayerDifficultyMode.h"

#include "rules/profile/Player.h"

namespace profile {

static void set(double leftHp, double rightHurt, double rightBase, double speed = 1) {
  using Mode = PlayerDifficultyMode;
  Mode::PLANTS_HP_DIFFICULTY_RATIO = leftHp;
  Mode::PLANTS_HURT_DAMAGE_DIFFICULTY_RATIO = Mode::PLANTS_BASE_DIRECT_DAMAGE_DIFFICULTY_RATIO =
      Mode::ZOMBIES_HP_DIFFICULTY_RATIO = 1;
  Mode::ZOMBIES_HURT_DAMAGE_DIFFICULTY_RATIO = rightHurt;
  Mode::ZOMBIES_BASE_DIRECT_DAMAGE_DIFFICULTY_RATIO = rightBase;
  Mode::MODEL_ALL_SPEED_DIFFICULTY_RATIO = speed;
}

void PlayerDifficultyMode::resetGameDifficulty(double ratio) {
  // The level's factor scales only the damage of the right side: with a ratio of 2, this mode
  // gives 1 and 0.6, any other mode 2 and 2.
  if (Player::curDifficultyMode() == Player::PLAYER_DIFFICULTY_MODE_MONS_BABY)
    set(0.85, 0.5 * ratio, 0.3 * ratio);
  else
    set(1, ratio, ratio);
}

void PlayerDifficultyMode::forceToStandardPVPDifficulty() { set(1, 1, 1); }
void PlayerDifficultyMode::forceToStandardChallengeDifficulty() { set(0.2, 0.2, 0.5, 2); }

}  // namespace profile
