#include "rules/lane/DamageRanges.h"

#include "rules/lane/LanxManager.h"

namespace lane {
namespace {

using tables::LanxStats;
using Targets = AttackRanges::Targets;

enum Affected { Target, AllTargets, ThroughTarget, SameColumn, Around };
struct Shape {
  int type;
  Affected affected;
  bool aimsAtLast = false;      // the main target is the last unit in range, not the first
  bool killsEraseType = false;  // kills units of the type `eraseType` on both sides, and damages other opponents
  bool showsOnSelf = false;     // the effect is shown on the attacker, not on the target
};

// Crosses, squares and stars are the same here, since the lane has only one row.
constexpr Shape kShapes[] = {
    {LanxStats::OnlyTarget, Target},  // must come first: it is also used for unknown types
    {LanxStats::ThroughTarget, ThroughTarget},
    {LanxStats::ColumnOfTarget, SameColumn},
    {LanxStats::AroundTarget, Around},
    {LanxStats::SquareAroundTarget, Around},
    {LanxStats::StarAroundTarget, Around},
    {LanxStats::AllAttacked, AllTargets},
    {LanxStats::AllAttackedWithErasing, AllTargets, false, true},
    {LanxStats::AroundLast, Around, true},
    {LanxStats::OnlyLast, Target, true},
    {LanxStats::AroundTargetShownOnSelf, Around, false, false, true},
};

const Shape& shapeOf(const ModelLanx& attacker) {
  for (const Shape& shape : kShapes)
    if (shape.type == attacker.data->atkDamageRangeType) return shape;
  return kShapes[0];
}

struct Attack {
  base::Ref<ModelLanx> attacker;
  Targets targets;
  AttackOptions options;
  const Shape& shape;

  ModelLanx& mainTarget() const { return shape.aimsAtLast ? *targets.back() : *targets.front(); }
  bool isAffected(const ModelLanx& unit) const;
  Targets affected() const;
  void run() const;
};

bool Attack::isAffected(const ModelLanx& unit) const {
  int size = attacker->data->atkDamageSize, columns = unit.columnsFrom(mainTarget().column());
  int ahead = LanxCoord::ahead(attacker->side());
  if (unit.isDead()) return false;
  if (shape.affected == SameColumn) return columns == 0;
  if (shape.affected == Around) return std::abs(columns) <= size;
  return (unit.x() - attacker->x()) * ahead >= 0 && columns * ahead <= size;
}

// Returns the units that take damage. It is called when the damage is done, so if the attack covers an area, units that
// have left it by then are safe.
Targets Attack::affected() const {
  if (shape.affected == Target) return {&mainTarget()};
  if (shape.affected == AllTargets) return targets;
  Targets found;
  if (LanxManager* lane = mainTarget().manager())
    for (const auto& unit : lane->units(mainTarget().side()))
      if (isAffected(*unit)) found.push_back(unit);
  return found;
}

void Attack::run() const {
  bool knocksBack = options.knocksBack || (attacker->data->isAtkKnockBack && !options.forbiddenSelfKnockBack);
  for (const auto& unit : affected()) {
    if (shape.killsEraseType && unit->data->type == attacker->data->eraseType) {
      unit->beDead();
      continue;
    }
    if (shape.killsEraseType && unit->side() == attacker->side()) continue;
    bool died = unit->beHurt(*attacker, unit.get() != &mainTarget());
    if (!died && knocksBack) unit->beKnockedBack();
  }
  if (attacker->data->isAtkSelfDestruction) attacker->leave();
}

// Shows the effect of the attack. The damage follows after `atkEffectDelay`.
void showEffect(arena::Arena& arena, const Attack& attack) {
  const ModelLanx& shown = attack.shape.showsOnSelf ? *attack.attacker : attack.mainTarget();
  base::Point at = shown.position();
  if (attack.shape.affected != Target) at = LanxCoord::transformXYToCellCenterXY(at);
  arena.send(SYNC_ATTACK_EFFECT_ADDED, attack.attacker->data->atkEffectType, at);
}

}  // namespace

void DamageRanges::toAttack(ModelLanx& attacker, const Targets& targets, AttackOptions options) {
  LanxManager* lane = attacker.manager();
  if (targets.empty() || !lane) return;
  const tables::DataLanx& data = *attacker.data;
  if (data.atkStyleType == 0) attacker.events.send(UnitEvent::Strikes);
  attacker.pausedMoving = true;
  if (data.isAtkSelfDestruction) lane->removeEarly(attacker);
  Attack attack{&attacker, targets, options, shapeOf(attacker)};
  lane->later(options.isBullet ? 0 : data.atkDelay, [lane, attack = std::move(attack)] {
    const tables::DataLanx& data = *attack.attacker->data;
    if (data.atkEffectType < 0) return attack.run();
    showEffect(lane->arena, attack);
    lane->later(data.atkEffectDelay, [attack] { attack.run(); });
  });
}

}  // namespace lane
