#include "rules/versus/PVPRobotAIManager.h"

#include "rules/profile/Codes.h"

namespace versus {

using arena::Cell, arena::Side;
using profile::MagicConst;

namespace {

struct Weight {
  int last;  // unit, from the one behind the row before
  int weight;
};
constexpr Weight SOLDIER_AI_RATIO_OBJECT[] = {{1, 150000}, {2, 10000}, {3, 500},   {9, 1500}, {10, 1000},
                                              {16, 500},   {18, 200},  {24, 1000}, {30, 300}, {31, 200}};

int drawSoldier(base::Random& random) {
  int sum = 0, first = 1;
  for (const Weight& row : SOLDIER_AI_RATIO_OBJECT) sum += (row.last - first + 1) * row.weight, first = row.last + 1;
  int drawn = random.below(sum);
  first = 1;
  for (const Weight& row : SOLDIER_AI_RATIO_OBJECT) {
    int all = (row.last - first + 1) * row.weight;
    if (drawn < all) return first + drawn / row.weight;
    drawn -= all, first = row.last + 1;
  }
  return 1;
}

}  // namespace

base::Ref<PVPRobotAIManager> PVPRobotAIManager::attach(battle::Battle& battle, int difficultyLevel) {
  auto robot = base::make<PVPRobotAIManager>(battle, difficultyLevel);
  robot->wait();
  return robot;
}

void PVPRobotAIManager::tryOut() {
  constexpr int kSuper = 3;
  battle::Battle::Turn turn(battle_);
  cast(MagicConst::MAGIC_ID_GERMS_FREEZER);
  summon(kSuper);
}

void PVPRobotAIManager::cast(int magic, Cell target) {
  battle_.cast({.magic = magic, .side = Side::Left, .target = target});
}

void PVPRobotAIManager::wait() {
  constexpr int ROBOT_AI_INTERVAL = 5000;
  std::int64_t due = std::int64_t(++cycles_) * ROBOT_AI_INTERVAL + 1;
  battle_.laneTime.after(int(due - battle_.laneTime.now()), [this, self = base::Ref<PVPRobotAIManager>(this)] {
    sendSoldiers();
    useMagic();
    wait();
  });
}

// About one, a little more for who has won much: with two, an average player would hardly ever win. Behind it sends
// more, ahead it takes its time, so that a battle can turn; then it is to be decided.
void PVPRobotAIManager::sendSoldiers() {
  constexpr double kForLevel = .012, kBehind = 2, kAhead = 5, kLeast = .2;
  constexpr int kTurnsUntil = 150000;  // ms
  auto health = [this](Side side) { return battle_.lane->baseOf(side)->hp() / battle_.mode.baseHp; };
  double behind = battle_.laneTime.now() < kTurnsUntil ? health(Side::Right) - health(Side::Left) : 0;
  due_ += kForLevel * level_ + std::max(1 + behind * (behind > 0 ? kBehind : kAhead), kLeast);
  for (int i = 0; due_ >= 1; ++i, --due_)
    battle_.lane->later(i * 1000, [this, kind = drawSoldier(battle_.random)] { summon(kind); });
}

// The more stand against it, the likelier.
void PVPRobotAIManager::useMagic() {
  constexpr int kStripes = 300, kLikely = 2000, kLikelier = 500;
  std::int64_t now = battle_.laneTime.now();
  int enemies = int(battle_.lane->getForceAllUnits(Side::Right).size());
  auto isDue = [&](int least, std::int64_t& notBefore, int coolDown) {
    if (now < notBefore || enemies < least || !chance(kLikely + (enemies - least) * kLikelier)) return false;
    notBefore = now + coolDown;
    return true;
  };
  if (isDue(10, antibioticAt_, 30000))
    cast(MagicConst::MAGIC_ID_ANTI_BIOTIC, {0, battle_.lane->columnBeforeFront(Side::Left)});
  else if (isDue(15, freezerAt_, 60000))
    cast(MagicConst::MAGIC_ID_GERMS_FREEZER);
  else if (chance(kStripes))
    cast(MagicConst::MAGIC_ID_STRIPE_EXCHANGE_BUFF);
}

}  // namespace versus
