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
  // The longest time that the battle was at one flower, in s, first the robot's and then the player's; and the share of
  // the time that it was at neither, in percent.
  int sieges[2], middle;
  int turns;                     // how often the battle went from one half of the lane to the other
  int atRobotsFlower, defended;  // how long the battle was there, and how long the robot had soldiers meanwhile, in s
  int fall;                      // how long the loser's flower was under attack while it sank from 90 % to 0, in s
  bool sudden;                   // the player's flower lost more than half of its hit points within 15 s
};
using Series = std::array<RobotBattle, 20>;

Series playSeries(const battle::Battle::Options& options, const Skill& skill, std::uint64_t seed);

}  // namespace sim
