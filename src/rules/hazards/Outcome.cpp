#include "rules/hazards/Outcome.h"

namespace hazards {

Enemies getDefaultFailurSummonEnemysSpecified(int index) {
  constexpr int kNeverKnockedBack = 6;
  static const Enemies lists[] = {
      {{.type = 11005, .ratio = 100, .flagUpper = kNeverKnockedBack}},
      {{.type = 10006, .ratio = 100}},
      {{.type = 11010, .ratio = 100, .flagUpper = kNeverKnockedBack}}};
  return index >= 0 && index < int(std::size(lists)) ? lists[index] : Enemies();
}

// Where all weigh nothing, the last one comes.
static const tables::EnemyRandomType& draw(const Enemies& enemies, base::Random& random) {
  int total = 0;
  for (const auto& enemy : enemies) total += std::max(0, enemy.ratio);
  int drawn = random.below(total);
  for (const auto& enemy : enemies) {
    if (drawn < enemy.ratio) return enemy;
    drawn -= std::max(0, enemy.ratio);
  }
  return enemies.back();
}

void Outcome::excuteMeetNeeds(arena::Arena& arena, base::Point from) const {
  if (successRecover > 0) arena.summon({successRecover, arena::Side::Right, from});
}

void Outcome::sufferDamage(arena::Arena& arena, base::Point from) const {
  if (failureDamage > 0) arena.hurtBase(arena::Side::Right, failureDamage, from);
}

void Outcome::excuteNoMeetNeeds(arena::Arena& arena, base::Point from) const {
  sufferDamage(arena, from);
  if (failureEnemys.empty()) return;
  const auto& enemy = draw(failureEnemys, arena.random);
  int flag = between(arena.random, enemy.flagUpper, enemy.flagLower);
  arena.summon({enemy.type, arena::Side::Left, from, flag});
}

}  // namespace hazards
