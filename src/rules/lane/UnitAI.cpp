#include "rules/lane/UnitAI.h"

#include "rules/lane/DamageRanges.h"
#include "rules/lane/LanxManager.h"
#include "rules/lane/MagicHandler.h"

namespace lane {

struct UnitAI::Style {
  using Step = void (UnitAI::*)();
  int type;
  Step first, then = nullptr;
  bool isArea = false;  // the area of a magic: it lasts for a limited time, and can't be stunned
};

const UnitAI::Style& UnitAI::styleOf(const ModelLanx& unit) {
  static constexpr Style styles[] = {
      {tables::DataLanx::Fights, &UnitAI::attackLogic},  // must come first: it is also used for unknown types
      {tables::DataLanx::Flies, &UnitAI::fly},
      {tables::DataLanx::CastsAndFights, &UnitAI::autoUseMagic, &UnitAI::attackLogic},
      {tables::DataLanx::IsArea, &UnitAI::attackLogicOfArea, nullptr, true},
      {tables::DataLanx::IsCastingArea, &UnitAI::attackLogicOfArea, &UnitAI::autoUseMagic, true},
      {tables::DataLanx::IsSpreadingArea, &UnitAI::attackLogicOfArea, &UnitAI::autoSelfCopy, true},
  };
  for (const Style& style : styles)
    if (style.type == unit.data->aiStyleType && !unit.isBoss) return style;
  return styles[0];
}

void UnitAI::aiHandler(int milliseconds) {
  age_ += milliseconds;
  const Style& style = styleOf(unit_);
  const tables::DataLanx& data = *unit_.data;
  if (style.isArea && age_ < data.activateDelayTime) return toDefaultAction();
  if (style.isArea && age_ - data.activateDelayTime >= data.durationTime) return unit_.leave();
  if (unit_.buffs.isStunned() && !style.isArea) return toDefaultAction();
  (this->*style.first)();
  if (style.then && unit_.manager()) (this->*style.then)();
}

void UnitAI::toDefaultAction() {
  isAttacking_ = false;
  unit_.pausedMoving = false;
}

bool UnitAI::isStrikeDue() const { return age_ - lastAtkTime_ > unit_.atkFreq(); }

// Called for each attack. The next one follows after `atkFreq` ms. During a fight, this time counts from when the
// current attack was due, so that the length of ticks doesn't matter. For the first attack of a fight, it counts from
// now.
void UnitAI::updateStrikeTime() {
  lastAtkTime_ = isAttacking_ ? lastAtkTime_ + unit_.atkFreq() : age_;
  isAttacking_ = true;
}

void UnitAI::attackLogic() {
  if (!AttackRanges::hasTargetInRange(unit_)) return toDefaultAction();
  if (!isStrikeDue()) {
    unit_.pausedMoving = true;
    return;
  }
  updateStrikeTime();
  auto targets = AttackRanges::targetsInRange(unit_);
  if (unit_.data->atkStyleType == 0)
    DamageRanges::toAttack(unit_, targets);
  else if (!targets.empty())
    throwBullet(*targets.front());
}

void UnitAI::throwBullet(ModelLanx& target) {
  LanxManager* lane = unit_.manager();
  bool selfDestructs = unit_.data->isAtkSelfDestruction;
  unit_.pausedMoving = true;
  unit_.events.send(UnitEvent::Strikes);
  if (selfDestructs) lane->removeEarly(unit_);
  lane->later(unit_.data->atkDelay, [=, host = base::Ref<ModelLanx>(&unit_), target = base::Ref<ModelLanx>(&target)] {
    lane->syncModelLanxBulletAdded(*host, *target);
    if (selfDestructs) host->leave();
  });
}

// An area can attack `effectiveCounts` times. Attempts without a target count as well. Only the last one knocks units
// back; if the number is unlimited, every one does.
void UnitAI::attackLogicOfArea() {
  int maxAttempts = unit_.data->effectiveCounts;
  bool isUnlimited = maxAttempts < 0;
  if (!isStrikeDue() || (!isUnlimited && areaAttempts_ >= maxAttempts)) return;
  bool isLast = isUnlimited || ++areaAttempts_ >= maxAttempts;
  if (!AttackRanges::hasTargetInRange(unit_)) return toDefaultAction();
  updateStrikeTime();
  if (unit_.data->atkStyleType != 0) return;
  bool knocksBack = isLast && unit_.data->isAtkKnockBack;
  DamageRanges::toAttack(
      unit_, AttackRanges::targetsInRange(unit_), {.knocksBack = knocksBack, .forbiddenSelfKnockBack = !isLast});
}

// Hits the first enemy that the bullet touches or has passed.
void UnitAI::fly() {
  auto* bullet = dynamic_cast<BulletBean*>(&unit_);
  if (!bullet) return;
  ModelLanx& host = *bullet->host;
  int ahead = LanxCoord::ahead(host.side());
  for (const auto& enemy : unit_.manager()->units(arena::opposite(unit_.side()))) {
    if ((enemy->x() - host.x()) * ahead < 0 || enemy->isDead()) continue;
    bool touches = bullet->hitTestObject(*enemy);
    if (!touches && (bullet->x() - enemy->x()) * ahead <= 0) continue;
    if (!touches) bullet->setX(enemy->x());
    base::Ref<ModelLanx> struck = enemy;
    ModelLanx* boss = bullet->side() == Side::Left ? unit_.manager()->getBoss() : nullptr;
    if (boss && bullet->hitTestObject(*boss) && boss->extendsFartherLeft(*enemy)) struck = boss;
    bullet->events.send(UnitEvent::Explodes);
    bullet->leave();
    return DamageRanges::toAttack(host, {struck}, {.isBullet = true});
  }
}

// Returns whether the unit casts or copies itself now. The intervals count from `autoUseMagicDelayWhenComeOut`. If the
// random draw fails, the next tick draws again.
bool UnitAI::startPeriodicAction() {
  const tables::DataLanx& data = *unit_.data;
  if (magicUsedTimes_ >= data.autoUseMagicEffectiveCounts) return false;
  std::int64_t due =
      data.autoUseMagicDelayWhenComeOut + std::int64_t(data.autoUseMagicInterval) * (magicUsedTimes_ + 1);
  if (age_ < due || unit_.manager()->arena.random.below(10000) >= data.autoUseMagicProbability) return false;
  ++magicUsedTimes_;
  return true;
}

void UnitAI::autoUseMagic() {
  const tables::DataLanx& data = *unit_.data;
  if (data.autoMagicIDs.empty()) return;
  if (!alreadyUseMagicWhenComeOut_ && data.autoUseMagicDelayWhenComeOut > -1 &&
      age_ >= data.autoUseMagicDelayWhenComeOut)
    alreadyUseMagicWhenComeOut_ = castOwnMagic();
  if (unit_.manager() && startPeriodicAction()) castOwnMagic();
}

bool UnitAI::castOwnMagic() {
  static constexpr int kSummoning = 130000, kAhead = 30;
  arena::Arena& arena = unit_.manager()->arena;
  const auto* magic = MagicHandler::selectAutoMagicRandom(unit_.data->autoMagicIDs, arena.random);
  if (!magic) return false;
  unit_.events.send(UnitEvent::Strikes);
  arena::CastRequest request{.caster = unit_.id, .magic = magic->id, .side = unit_.side(), .byUnit = true};
  if (magic->id == kSummoning) request.target = Cell{0, unit_.column() + kAhead};
  arena.cast(request);
  return true;
}

void UnitAI::autoSelfCopy() {
  if (!startPeriodicAction()) return;
  LanxManager& lane = *unit_.manager();
  std::vector<int> free;
  for (int column : {unit_.column() - 1, unit_.column() + 1})
    if (LanxCoord::isCellValid({0, column}) && !lane.isOccupied(unit_.side(), column, unit_.data->type, true))
      free.push_back(column);
  if (!free.empty()) lane.syncCopyModelLanx(unit_, free[std::size_t(lane.arena.random.below(int(free.size())))]);
}

}  // namespace lane
