/*
 * Carries out what a hazard or wish has earned the player: a soldier on the right side, or damage
 * to the right base and perhaps an enemy on the left.
 */
#include "rules/hazards/Outcome.h"

#include "engine/core/MathUtil.h"
#include "rules/lane/EnemySchedulesManager.h"
#include "rules/lane/ModelLanx.h"

namespace hazards {

Enemies defaultFailureEnemies(int index) {
  static const Enemies lists[] = {
      {{.type = 11005, .ratio = 100, .flagUpper = lane::ModelLanx::MODEL_LANX_LOCATION_FIXED_FLAG}},
      {{.type = 10006, .ratio = 100}},
      {{.type = 11010, .ratio = 100, .flagUpper = lane::ModelLanx::MODEL_LANX_LOCATION_FIXED_FLAG}}};
  // An index out of range gives an empty list, with which `punish` does only damage.
  return index >= 0 && index < int(std::size(lists)) ? lists[index] : Enemies();
}

void Outcome::reward(arena::Arena& arena, arena::Spot from) const {
  if (successSoldier > 0) arena.summon({successSoldier, arena::Side::Right, from});
}

void Outcome::sufferDamage(arena::Arena& arena, arena::Spot from) const {
  if (failureDamage > 0) arena.hurtBase(arena::Side::Right, failureDamage, from);
}

void Outcome::punish(arena::Arena& arena, arena::Spot from) const {
  sufferDamage(arena, from);
  // Returns before anything is drawn, so without enemies the random generator isn't advanced.
  if (failureEnemies.empty()) return;
  const auto& enemy = lane::drawEnemy(failureEnemies, arena.random);
  int flag = core::MathUtil::getRandomIntByRange(enemy.flagUpper, enemy.flagLower, arena.random);
  arena.summon({enemy.type, arena::Side::Left, from, flag});
}

}  // namespace hazards
