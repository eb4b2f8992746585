/*
 * Plays a series of battles one after the other, choosing the robot's level for each from the
 * number of battles so far and the current streaks. Until a battle has its result, playOut() calls
 * the Observer after each step; it counts in samples, one per second, so its counts are seconds.
 * On the lane, Left is the robot's side and Right the player's.
 */
#include "sim/Series.h"

#include <deque>
#include <optional>

#include "rules/versus/PVPRobotAIManager.h"

namespace sim {

using arena::Side, battle::Battle, battle::Result;

namespace {

// Looks at a battle once per second, and notes what players notice.
class Observer {
 public:
  explicit Observer(const lane::LanxManager& lane) : lane_(lane) {}

  void watch(int milliseconds) {
    // Steps are 16 ms long, so the samples fall at 0, 1008, 2000 ms and so on.
    if (milliseconds / 1000 < seconds_) return;
    ++seconds_;
    watchPosition();
    for (Side side : {Side::Left, Side::Right}) watchFlower(side);
  }
  RobotBattle summary(int level, Result result, int milliseconds) const {
    const Side winner = result == Result::Lost ? Side::Left : Side::Right;
    const Flower &winners = flowers_[int(winner)], &losers = flowers_[int(arena::opposite(winner))];
    const int middle = 100 * inMiddle_ / std::max(seconds_, 1);
    return {
        level,
        result,
        milliseconds,
        int(100 * winners.lowest),
        {longest_[0], longest_[1]},
        middle,
        turns_,
        atRobotsFlower_,
        defended_,
        losers.attacked,
        flowers_[int(Side::Right)].fellSuddenly};
  }

 private:
  struct Flower {
    double health = 1, lowest = 1;  // share of its hit points
    std::deque<double> recently;    // its health in the last seconds
    int attacked = 0;               // seconds
    bool fellSuddenly = false;
  };

  void watchPosition() {
    constexpr double kAtFlower = .7, kPastMiddle = .2;
    const double position = versus::PVPRobotAIManager::position(lane_);
    for (Side side : {Side::Left, Side::Right}) {
      const double toFlower = side == Side::Left ? position : -position;
      int& siege = current_[int(side)];
      siege = toFlower > kAtFlower ? siege + 1 : 0;
      longest_[int(side)] = std::max(longest_[int(side)], siege);
      // Only positions past .2 count as a half, so wavering around the middle is no turn: .3, -.1,
      // .3 gives none, .3, -.3 gives one. The first half entered gives none either.
      if (toFlower > kPastMiddle) turns_ += std::exchange(half_, side).value_or(side) != side;
    }
    inMiddle_ += std::abs(position) <= kAtFlower;
    atRobotsFlower_ += position > kAtFlower;
    defended_ += position > kAtFlower && lane_.countSoldiers(Side::Left) > 0;
  }

  void watchFlower(Side side) {
    constexpr std::size_t kSuddenly = 15;  // seconds
    constexpr double kHealthy = .9, kHalf = .5;
    const auto& base = *lane_.baseOf(side);
    const double health = base.hp() / base.data->maxHp_final();
    Flower& flower = flowers_[int(side)];
    // Counts only losses that end below 90 %: 1 to .95 doesn't count, .95 to .85 does. This must
    // run before flower.health is overwritten.
    flower.attacked += health < std::min(flower.health, kHealthy);
    flower.health = health;
    flower.lowest = std::min(flower.lowest, health);
    flower.recently.push_back(health);
    // The oldest sample is dropped after this comparison, so it can be 15 s old. A fall from .9 to
    // .35 is sudden, one to .45 isn't.
    flower.fellSuddenly = flower.fellSuddenly || flower.recently.front() - health > kHalf;
    if (flower.recently.size() > kSuddenly) flower.recently.pop_front();
  }

  const lane::LanxManager& lane_;
  Flower flowers_[2];
  int seconds_ = 0, inMiddle_ = 0, atRobotsFlower_ = 0, defended_ = 0, turns_ = 0, current_[2] = {}, longest_[2] = {};
  std::optional<Side> half_;  // of the lane, in which the battle was last
};

}  // namespace

static RobotBattle fightRobot(Battle::Options options, int level, const Skill& skill, std::uint64_t seed) {
  options.seed = seed;
  auto battle = base::make<Battle>(std::move(options));
  versus::PVPRobotAIManager::attach(*battle, level);
  Observer observer(*battle->lane);
  int time = playOut(*battle, skill, seed + 1, [&](int now) { observer.watch(now); });
  RobotBattle summary = observer.summary(level, battle->judge->result(), time);
  return summary;
}

Series playSeries(const Battle::Options& options, const Skill& skill, std::uint64_t seed) {
  Series series;
  int battles = 0, winningStreak = 0, losingStreak = 0;
  for (RobotBattle& one : series) {
    int level = versus::PVPRobotAIManager::difficultyLevel(battles, winningStreak, losingStreak);
    // The battle uses this seed and the player the next one, hence the factor 2: seed 3 gives 3000
    // and 3001, then 3002 and 3003.
    one = fightRobot(options, level, skill, seed * 1000 + std::uint64_t(battles++) * 2);
    // A draw ends both streaks.
    winningStreak = one.result == Result::Won ? winningStreak + 1 : 0;
    losingStreak = one.result == Result::Lost ? losingStreak + 1 : 0;
  }
  return series;
}

}  // namespace sim
