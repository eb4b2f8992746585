#pragma once
// Simulates the first versus matches of a new player, all against the robot. Its level follows the results, as in the
// game.
#include <array>

#include "sim/Player.h"

namespace sim {

struct RobotBattle {
  int level;  // of the robot
  battle::Result result;
  int milliseconds;
  int winnersFlower;  // its lowest hit points, in percent; after a draw, those of the player's flower
};
using Series = std::array<RobotBattle, 20>;

Series playSeries(const battle::Battle::Options& options, const Skill& skill, std::uint64_t seed);

}  // namespace sim
