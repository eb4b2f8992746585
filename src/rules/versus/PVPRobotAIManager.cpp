#include "rules/versus/PVPRobotAIManager.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "engine/core/MathUtil.h"
#include "rules/profile/Codes.h"

namespace versus {

using arena::Cell, arena::Side;
using profile::MagicConst;

namespace {

// The weights of the kinds of soldiers in the random choice.
constexpr int SOLDIER_AI_RATIO_OBJECT[] = {
    150000, 10000, 500,                     // baby, uncle, super
    1500,   1500,  1500, 1500, 1500, 1500,  // specialists
    1000,                                   // big eater
    500,    500,   500,  500,  500,  500,   // grand specialists
    200,    200,                            // queen bee, birthday bomb
    1000,   1000,  1000, 1000, 1000, 1000,  // soldiers with a badge
    300,    300,   300,  300,  300,  300,   // grand soldiers with a badge
    200,                                    // giant eater
};
// The weights for the number of soldiers in one move: first for one soldier, then for two, and so on.
constexpr int SOLDIER_AI_COUNT_RATIOS[] = {10000, 8000, 6000, 4000, 2000, 1000, 500, 300, 100, 50};

// Chooses an entry at random by its weight. Returns its number, counted from 1.
int draw(std::span<const int> ratios, base::Random& random) {
  return core::MathUtil::RandomRelativeRatio(ratios, {}, random) + 1;
}

int countExceeded(int value, std::span<const int> limits) {
  return int(std::ranges::count_if(limits, [value](int limit) { return value > limit; }));
}

}  // namespace

int PVPRobotAIManager::difficultyLevel(int battles, int winningStreak, int losingStreak) {
  constexpr int kBattles[] = {50, 200, 500, 1000, 2000}, kStreaks[] = {1, 3, 5, 8, 12}, kExperienced = 100;
  int losses = countExceeded(losingStreak, kStreaks) * (battles >= kExperienced ? 2 : 1);
  return std::max(countExceeded(battles, kBattles) + countExceeded(winningStreak, kStreaks) - losses, 0);
}

base::Ref<PVPRobotAIManager> PVPRobotAIManager::attach(battle::Battle& battle, int difficultyLevel) {
  constexpr double kWeakest = .16, kGrowth = 1.5;
  auto robot = base::make<PVPRobotAIManager>(battle, kWeakest * std::pow(kGrowth, difficultyLevel));
  robot->adjustStrength();
  robot->scheduleNextSecond();
  return robot;
}

double PVPRobotAIManager::position(const lane::LanxManager& lane) {
  int fronts = lane.getFrontUnit(Side::Left)->column() + lane.getFrontUnit(Side::Right)->column();
  return 1 - double(fronts) / lane::LanxCoord::GRID_COUNT_X;
}

// Lets the battle go back and forth like a tide: the robot's side gets stronger while it is pushed back, and weaker
// while it pushes. The effect shrinks to nothing by the end of the time, so few battles end in a draw. The player's
// side follows the plain rules.
void PVPRobotAIManager::adjustStrength() {
  constexpr double kRise = .25, kMost = 1.3;
  tide_ = std::clamp(tide_ + kRise * position(*battle_.lane), -kMost, kMost);
  const double fade = std::max(1 - double(battle_.laneTime.now()) / (battle_.mode.seconds * 1000), 0.);
  const double strength = strength_ * std::exp(tide_ * fade);
  battle_.difficulty.left.hurt = 2 / strength;
  battle_.difficulty.right.hurt = 2 * strength;
}

void PVPRobotAIManager::tryOut() {
  cast(MagicConst::MAGIC_ID_GERMS_FREEZER);
  summon(profile::Soldier::SuperCell);
}

void PVPRobotAIManager::cast(int magic, Cell target) {
  battle_.cast({.magic = magic, .side = Side::Left, .target = target});
}

void PVPRobotAIManager::scheduleNextSecond() {
  constexpr int kSecondsPerMove = 5;
  std::int64_t due = std::int64_t(++seconds_) * 1000 + 1;
  battle_.laneTime.after(int(due - battle_.laneTime.now()), [this, self = base::Ref<PVPRobotAIManager>(this)] {
    adjustStrength();
    if (seconds_ % kSecondsPerMove == 0) {
      sendSoldiers();
      useMagic();
    }
    scheduleNextSecond();
  });
}

void PVPRobotAIManager::sendSoldiers() {
  int count = draw(SOLDIER_AI_COUNT_RATIOS, battle_.random);
  for (int i = 0; i < count; ++i)
    battle_.lane->later(i * 1000, [this, kind = draw(SOLDIER_AI_RATIO_OBJECT, battle_.random)] { summon(kind); });
}

// The more soldiers the player has on the lane, the more likely the robot casts a magic.
void PVPRobotAIManager::useMagic() {
  constexpr int kBuffChance = 300, kBaseChance = 2000, kChancePerEnemy = 500;
  std::int64_t now = battle_.laneTime.now();
  int enemies = int(battle_.lane->getForceAllUnits(Side::Right).size());
  auto isDue = [&](int least, std::int64_t& notBefore, int coolDown) {
    if (now < notBefore || enemies < least || !chance(kBaseChance + (enemies - least) * kChancePerEnemy)) return false;
    notBefore = now + coolDown;
    return true;
  };
  if (isDue(10, antibioticAt_, 30000))
    cast(MagicConst::MAGIC_ID_ANTIBIOTIC, {0, battle_.lane->columnBeforeFront(Side::Left)});
  else if (isDue(15, freezerAt_, 60000))
    cast(MagicConst::MAGIC_ID_GERMS_FREEZER);
  else if (chance(kBuffChance))
    cast(MagicConst::MAGIC_ID_STRIPE_EXCHANGE_BUFF);
}

}  // namespace versus
