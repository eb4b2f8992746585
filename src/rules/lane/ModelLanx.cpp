/*
 * Carries out what happens to a unit on the lane: movement, damage, healing, death and removal.
 * Hits and healing run through the virtual `takeDamageAction`, where bases and bosses add their
 * reports, and then hits go to `testDead`. In a death, `beDead` marks the unit, and `beDeadAction`
 * removes it on the device that decides the battle. Dying and leaving both end in `detach`, which
 * sets `lane_` to null, so code that may run afterwards has to check `lane_` before it calls
 * `arena()`.
 */
#include "rules/lane/ModelLanx.h"

#include <limits>

#include "rules/lane/DamageRanges.h"
#include "rules/lane/LanxManager.h"

namespace lane {

ModelLanx::ModelLanx(LanxManager& lane, base::Ref<tables::DataLanx> record)
    : data(std::move(record)), buffs(*this), ai(*this), lane_(&lane) {
  setXBoundary(STAGE_X_BOUNDARY_LEFT, STAGE_X_BOUNDARY_RIGHT);
}

arena::Arena& ModelLanx::arena() const { return lane_->arena; }

bool ModelLanx::isBase() const {
  return data->type == LanxManager::SELF_BASE_MODEL_TYPE || data->type == LanxManager::ENEMY_BASE_MODEL_TYPE;
}

bool ModelLanx::canBeHurt() const {
  return lane_ && !isRemovedEarly && !(side_ == Side::Right && isBase() && arena().isWon());
}

// A boss also covers the column to its right. At column 5, seen from 7, the distance is -2 for a
// soldier but -1 for a boss; seen from 6, the boss is at 0.
int ModelLanx::columnsFrom(int from) const {
  int columns = column() - from;
  return isBoss && columns < 0 ? columns + 1 : columns;
}

void ModelLanx::setHp(double hp) { hp_ = std::clamp(hp, 0., std::max(0., data->maxHp_final())); }

void ModelLanx::setVX(double speed) {
  velocity.x = LanxCoord::ahead(side_) * std::abs(speed) * arena().difficulty.speed;
}

// `setVX` applies the battle's speed factor a second time here. The challenge is balanced for that.
void ModelLanx::setSide(Side side) {
  side_ = side;
  setVX(velocity.x);
}

double ModelLanx::atkPhys() const { return data->atkPhys_final() * buffs.buffAtk(); }
double ModelLanx::atkMagic() const { return data->atkMagic_final() * buffs.buffAtk(); }

// An interval of 1000 ms at half speed becomes 2000 ms. At speed 0 the result is the largest int,
// so no attack falls due.
int ModelLanx::atkFreq() const {
  double speed = buffs.buffSpd() * (lane_ ? arena().difficulty.speed : 1);
  return speed > 0 ? base::truncate(data->atkFreq / speed) : std::numeric_limits<int>::max();
}

void ModelLanx::physicsHandler(double seconds, std::optional<base::Point>) {
  if (buffs.isStunned()) return;
  velocity = velocity + acceleration * seconds;
  // The buff scales the step, not `velocity`, so normal speed returns by itself when the buff
  // ends.
  setX(x() + velocity.x * seconds * buffs.buffSpd());
  setY(y() + velocity.y * seconds * buffs.buffSpd());
}

void ModelLanx::tickHandler(int milliseconds) {
  glideTimeLeft_ = std::max(0, glideTimeLeft_ - milliseconds);
  if (arena().decides()) {
    buffs.checkBuffOutTime();
    buffs.checkBuffDot();
  }
  if (lane_) ai.aiHandler(milliseconds);  // `lane_` is null if poison has just killed the unit
}

bool ModelLanx::beHurt(const ModelLanx& attacker, bool isSplash) {
  if (!canBeHurt()) return true;
  const tables::DataLanx& attack = *attacker.data;
  double raw = attack.damageType == 0 ? attacker.atkPhys() : attacker.atkMagic();
  // The ratio is in ten-thousandths: 5000 halves the damage.
  if (isSplash) raw *= attack.atkDamageSplashRatio / 10000.;
  if (attack.isHealing) {
    // Healing uses the plain attack value, without `getBasicDamage`, difficulty or shield.
    recover(raw);
  } else {
    int damage = base::truncate(MathLanx::getBasicDamage(raw) * arena().difficulty.of(side_).hurt);
    if (buffs.shield() > 0) damage = buffs.takeDamageByShield(damage);
    if (damage > 0) takeDamageAction(damage);
    if (attack.targetAtkEffectType >= 0) events.send(UnitEvent::Hurt);
  }
  // Must come before the buffs: a unit that has just died may be detached, with its buffs cleared.
  if (testDead()) return true;
  if (arena().decides())
    for (const tables::BuffAtkAttached& buff : attack.atkBuffs) buffs.attachBuff(buff);
  return false;
}

bool ModelLanx::beHurtDirectly(int damage) {
  if (!canBeHurt()) return true;
  takeDamageAction(damage);
  events.send(UnitEvent::Hurt);
  return testDead();
}

int ModelLanx::bePoisonHurt(double ratio) {
  int damage = base::truncate(data->maxHp_final() * ratio);
  beHurtDirectly(damage);
  return damage;
}

void ModelLanx::recover(double hp) {
  // Negative damage raises the hit points, and `setHp` stops at the maximum. Going through
  // `takeDamageAction` lets bases and bosses report healing too.
  takeDamageAction(-hp);
  events.send(UnitEvent::Recovers);
}

bool ModelLanx::testDead() {
  if (hp_ > 0) return false;
  beDead();
  return true;
}

void ModelLanx::beDead() {
  // Makes further hits on a dead unit harmless. Where this device doesn't decide, the unit is only
  // marked and stays on the lane until `beDeadAction` or `correct` is called.
  if (isDead_ || !canBeHurt()) return;
  isDead_ = true;
  if (arena().decides()) beDeadAction();
}

void ModelLanx::beDeadAction() {
  if (!lane_) return;
  base::Ref<ModelLanx> self = this;  // the lane may hold the last reference to this object
  // Needed when the call doesn't come through `beDead`.
  isDead_ = true;
  lane_->removeFromManager(*this);
  lane_->heroes.onUnitLeft(*this);
  events.send(UnitEvent::Dies);
  arena::Arena& arena = this->arena();
  arena.onUnitDied(data->type, specialFlag, side_, position());
  arena.send(SYNC_MODEL_LANX_DEAD_NOTIFY, deadNotifyType);
  if (data->deadUseMagicID > -1 && arena.decides())
    arena.cast({.magic = data->deadUseMagicID, .side = side_, .target = LanxCoord::getCellCoordFromXY(position())});
  // Must be last, since the steps above still need `lane_`.
  detach();
}

void ModelLanx::correct(double hp, double x) {
  isDead_ = false;
  setHp(hp);
  // Must be computed before `setX`. If the unit is shown at 300 and moves to 280, the distance is
  // 20: it still appears at 300 now, at 290 after 100 ms and at 280 after 200 ms.
  glideDistance_ = shownX() - x;
  glideTimeLeft_ = kGlide;
  setX(x);
}

void ModelLanx::beKnockedBack() {
  if (canBeHurt() && specialFlag != MODEL_LANX_LOCATION_FIXED_FLAG) lane_->knockBack(*this);
}

void ModelLanx::leave() {
  if (!lane_) return;
  base::Ref<ModelLanx> self = this;
  lane_->removeFromManager(*this);
  lane_->heroes.onUnitLeft(*this);
  if (!isRemovedEarly) events.send(UnitEvent::Leaves);
  detach();
}

// Called when the unit has left the lane. It still exists while an attack in progress refers to it.
void ModelLanx::detach() {
  lane_ = nullptr;
  velocity = {};
  buffs.clear();
}

void ModelLanx::outBoundaryHandler() { leave(); }

bool ModelLanx::hitTestObject(const ModelLanx& other) const {
  return body && other.body && body->hitTestObject(*other.body, position(), other.position());
}

bool ModelLanx::hitTestAttackObject(const ModelLanx& other) const {
  return reach && other.body && reach->hitTestObject(*other.body, position(), other.position());
}

// Equal extents count as true; a missing body or boundary gives false.
bool ModelLanx::extendsFartherLeft(const ModelLanx& other) const {
  auto own = body ? body->getHorizBoundary() : std::nullopt;
  auto others = other.body ? other.body->getHorizBoundary() : std::nullopt;
  return own && others && own->first <= others->first;
}

void ModelBase::takeDamageDirectly(int damage) {
  if (manager()) beHurtDirectly(base::truncate(damage * arena().difficulty.of(side()).baseDamage));
}

void ModelBase::dispatchBaseHpEvent() {
  arena().onBaseHurt(side(), hp());
  // The player is on the right, so the left base's hit points are the enemy's.
  arena().send(side() == Side::Left ? SYNC_ENEMY_HP : SYNC_PLAYER_HP, hp());
}

void ModelBase::takeDamageAction(double damage) {
  if (!arena().decides()) return;
  // Reports the fall once: a hit of 50 takes a base from 30 to 0 and reports it, but another hit
  // at 0 doesn't.
  bool stood = hp() > 0;
  ModelLanx::takeDamageAction(damage);
  dispatchBaseHpEvent();
  if (stood && hp() <= 0) arena().onBaseFell(side());
}

void ModelBase::beDead() { events.send(UnitEvent::Dies); }

void ModelBoss::takeDamageAction(double damage) {
  ModelLanx::takeDamageAction(damage);
  arena().send(SYNC_BOSS_HP_CHANGED, hp());
  for (BossHpAIData& phase : hpActiveAIs)
    if (hp() < phase.activeRatio * data->maxHp_final()) phase.hasBegun = true;
}

void BulletWaterMelon::outBoundaryHandler() {
  events.send(UnitEvent::Explodes);
  leave();
  // No collision test here: the target chosen at launch is hit wherever the bullet comes down.
  DamageRanges::toAttack(*host, {atkTarget});
}

}  // namespace lane
