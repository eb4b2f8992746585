#include "sim/Series.h"

#include "rules/versus/PVPRobotAIManager.h"

namespace sim {

using arena::Side, battle::Battle, battle::Result;

static RobotBattle fightRobot(Battle::Options options, int level, const Skill& skill, std::uint64_t seed) {
  options.seed = seed;
  auto battle = base::make<Battle>(std::move(options));
  versus::PVPRobotAIManager::attach(*battle, level);
  double lowest[] = {1, 1};
  auto watch = [&](int) {
    for (Side side : {Side::Left, Side::Right}) {
      const auto& flower = *battle->lane->baseOf(side);
      lowest[int(side)] = std::min(lowest[int(side)], flower.hp() / flower.data->maxHp_final());
    }
  };
  int time = playOut(*battle, skill, seed + 1, watch);
  Result result = battle->judge->result();
  battle->clear();
  return {level, result, time, int(100 * lowest[int(result == Result::Lost ? Side::Left : Side::Right)])};
}

Series playSeries(const Battle::Options& options, const Skill& skill, std::uint64_t seed) {
  Series series;
  int battles = 0, winningStreak = 0, losingStreak = 0;
  for (RobotBattle& one : series) {
    int level = versus::PVPRobotAIManager::difficultyLevel(battles, winningStreak, losingStreak);
    one = fightRobot(options, level, skill, seed * 1000 + std::uint64_t(battles++) * 2);
    winningStreak = one.result == Result::Won ? winningStreak + 1 : 0;
    losingStreak = one.result == Result::Lost ? losingStreak + 1 : 0;
  }
  return series;
}

}  // namespace sim
