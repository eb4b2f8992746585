#include "rules/lane/DamageRanges.h"

#include "rules/lane/LanxManager.h"

namespace lane {
namespace {

using tables::LanxStats;
using Targets = AttackRanges::Targets;

enum Struck { Target, Given, UpToBeyond, SameColumn, Around };
struct Shape {
  int type;
  Struck struck;
  bool aimsAtLast = false;   // the main target is the last unit in range, not the first
  bool erases = false;       // kills units of the type `eraseType` on both sides; others take damage as usual
  bool showsOnSelf = false;  // the effect is shown on the attacker, not on the target
};

// Crosses, squares and stars are the same here, since the lane has only one row.
constexpr Shape kShapes[] = {
    {LanxStats::OnlyTarget, Target},  // first, since unknown numbers use it, too
    {LanxStats::UpToBeyondTarget, UpToBeyond},
    {LanxStats::ColumnOfTarget, SameColumn},
    {LanxStats::AroundTarget, Around},
    {LanxStats::SquareAroundTarget, Around},
    {LanxStats::StarAroundTarget, Around},
    {LanxStats::AllAttacked, Given},
    {LanxStats::AllAttackedOrErased, Given, false, true},
    {LanxStats::AroundLast, Around, true},
    {LanxStats::OnlyLast, Target, true},
    {LanxStats::AroundTargetShownOnSelf, Around, false, false, true},
};

const Shape& shapeOf(const ModelLanx& attacker) {
  for (const Shape& shape : kShapes)
    if (shape.type == attacker.data->atkDamageRangeType) return shape;
  return kShapes[0];
}

struct Strike {
  base::Ref<ModelLanx> attacker;
  Targets targets;
  Blow blow;
  const Shape& shape;

  ModelLanx& main() const { return shape.aimsAtLast ? *targets.back() : *targets.front(); }
  bool isStruck(const ModelLanx& unit) const;
  Targets struck() const;
  void run() const;
};

bool Strike::isStruck(const ModelLanx& unit) const {
  int size = attacker->data->atkDamageSize, columns = unit.columnsFrom(main().column());
  int ahead = LanxCoord::ahead(attacker->side());
  if (unit.isDead()) return false;
  if (shape.struck == SameColumn) return columns == 0;
  if (shape.struck == Around) return std::abs(columns) <= size;
  return (unit.x() - attacker->x()) * ahead >= 0 && columns * ahead <= size;
}

// For attacks on an area, this is called when the damage is done, so units that have left it meanwhile are safe.
Targets Strike::struck() const {
  if (shape.struck == Target) return {&main()};
  if (shape.struck == Given) return targets;
  Targets found;
  if (LanxManager* lane = main().manager())
    for (const auto& unit : lane->units(main().side()))
      if (isStruck(*unit)) found.push_back(unit);
  return found;
}

void Strike::run() const {
  bool beatsBack = blow.knocksBack || (attacker->data->isAtkKnockBack && !blow.forbiddenSelfKnockBack);
  for (const auto& unit : struck()) {
    if (shape.erases && unit->data->type == attacker->data->eraseType) {
      unit->beDead();
      continue;
    }
    if (shape.erases && unit->side() == attacker->side()) continue;
    bool died = unit->beHurt(*attacker, unit.get() != &main());
    if (!died && beatsBack) unit->beKnockedBack();
  }
  if (attacker->data->isAtkSelfDestruction) attacker->clear();
}

// Shows the effect at the target's current position. The units that take damage are determined later, after
// `atkEffectDelay`.
void showEffect(arena::Arena& battle, const Strike& strike) {
  const ModelLanx& shown = strike.shape.showsOnSelf ? *strike.attacker : strike.main();
  base::Point at = shown.position();
  if (strike.shape.struck != Target) at = LanxCoord::transformXYToCellCenterXY(at);
  battle.send(SYNC_ATTACK_EFFECT_ADDED, strike.attacker->data->atkEffectType, at);
}

}  // namespace

void DamageRanges::toAttack(ModelLanx& attacker, const Targets& targets, Blow blow) {
  LanxManager* lane = attacker.manager();
  if (targets.empty() || !lane) return;
  const tables::DataLanx& data = *attacker.data;
  if (data.atkStyleType == 0) attacker.events.send(UnitEvent::Strikes);
  attacker.pausedMoving = true;
  if (data.isAtkSelfDestruction) lane->takeOff(attacker);
  Strike strike{&attacker, targets, blow, shapeOf(attacker)};
  lane->later(blow.isBullet ? 0 : data.atkDelay, [lane, strike = std::move(strike)] {
    const tables::DataLanx& data = *strike.attacker->data;
    if (data.atkEffectType < 0) return strike.run();
    showEffect(lane->battle, strike);
    lane->later(data.atkEffectDelay, [strike] { strike.run(); });
  });
}

}  // namespace lane
