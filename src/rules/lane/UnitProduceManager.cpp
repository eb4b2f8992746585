/*
 * Builds the units, bases, bosses, bullets and magic areas that enter the lane. Each creating
 * method sets up stats, side and position, then hands the object to `pushUnitToManager`, which
 * gives it an id, enters it into the lane and announces it to the views. Whatever a view or the
 * lane reads on arrival therefore has to be set before that call. Where the type is unknown,
 * `build` returns null and nothing is created.
 */
#include "rules/lane/UnitProduceManager.h"

namespace lane {
namespace {

constexpr int kBaseColumn[] = {10, LanxCoord::GRID_COUNT_X - 10}, kBaseY = LanxCoord::STAND_Y - 10;

core::Event<ModelLanx&> addedEvent(const ModelLanx& unit) {
  return unit.side() == Side::Left ? SYNC_MODEL_PLANT_VIEW_ADDED : SYNC_MODEL_ZOMBIE_VIEW_ADDED;
}

void setPosition(ModelLanx& unit, base::Point at) {
  unit.setX(at.x);
  unit.setY(at.y);
}

}  // namespace

template <class Unit, class... Rest>
base::Ref<Unit> UnitProduceManager::build(int type, Rest&&... rest) {
  tables::XmlLanxUnitData* kind = lane_.arena.kind(type);
  if (!kind) return nullptr;
  auto unit = base::make<Unit>(lane_, kind->dataLanx, std::forward<Rest>(rest)...);
  unit->body = &kind->collisionDef;
  unit->reach = &kind->collisionAtk;
  // The unit is still on the left side here, so it faces that way until the caller uses `setSide`.
  unit->setVX(kind->MoveSpeed);
  return unit;
}

// In versus play, both bases are heart flowers, and their bodies have the same width.
ModelBase* UnitProduceManager::createModelBase(int hp, Side side) {
  constexpr int kFlower = LanxManager::SELF_BASE_MODEL_TYPE;
  auto base = build<ModelBase>(side == Side::Left ? LanxManager::ENEMY_BASE_MODEL_TYPE : kFlower);
  if (!base) return nullptr;
  if (lane_.arena.mode.isVersus()) base->body = &lane_.arena.kind(kFlower)->collisionDef;
  // Must come before `setHp`, which limits the hit points to the maximum in `data`.
  base->data->maxHp = hp;
  base->setHp(hp);
  base->setSide(side);
  setPosition(*base, {double(LanxCoord::getXLocFromCol(kBaseColumn[int(side)])), double(kBaseY)});
  // Without ticks, the base's AI doesn't run.
  base->pausedMoving = base->pausedTickFunc = true;
  base->isPushIn = true;
  // Each device shows its own player on the right. The guest's base is thus the right one on the
  // guest's device and the left one on the deciding device, and this test gives it the same id on
  // both.
  bool belongsToGuest = (side == Side::Right) != lane_.arena.decides();
  pushUnitToManager(base, {.id = LanxManager::BASE_IDS[belongsToGuest]}, addedEvent(*base));
  return base.get();
}

ModelLanx* UnitProduceManager::createSoldier(int type, Side side, const Arrival& arrival) {
  // In versus play, the number of units per side is limited, so that the devices can keep up. Normal play never reaches
  // this limit.
  constexpr int kMaxSoldiers = 100;
  if (side == Side::Left && lane_.arena.isWon()) return nullptr;
  if (lane_.arena.mode.isVersus() && lane_.countSoldiers(side) >= kMaxSoldiers) return nullptr;
  auto unit = build<ModelLanx>(type);
  if (!unit) return nullptr;
  // Replaces the shared stats before gains and hit points are derived from them.
  if (arrival.record) unit->data = arrival.record;
  arena::Arena& arena = lane_.arena;
  // `build` has already applied the speed factor once. With a factor of 1.5, a speed of 40 is 60
  // by now, and `setSide` makes it 90. A left unit already has the right side and direction, so it
  // can skip this.
  if (side == Side::Right || arrival.appliesSpeedTwice) unit->setSide(side);
  if (side == Side::Right)
    for (auto& gain : unit->data->gains) gain.mode = arena.soldierStrengthening();
  else if (arrival.countsAsMet)
    arena.onEnemyMet(type);
  unit->setHp(unit->data->maxHp_final() * arena.difficulty.of(side).hp);
  // A negative column means the default entry point of the side.
  int column = arrival.column >= 0  ? arrival.column
               : side == Side::Left ? arena.mode.entryColumn
                                    : LanxCoord::SELF_UNIT_INIT_COL;
  setPosition(*unit, LanxCoord::getStandLocFromCoord(column, LanxCoord::Edge(side == Side::Right), arena.random));
  unit->deadNotifyType = arrival.deadNotifyType;
  unit->specialFlag = arrival.specialFlag;
  unit->isPushIn = true;
  pushUnitToManager(unit, arrival, addedEvent(*unit));
  return unit.get();
}

// Places a hero. Units of one type normally share their stats, so the hero gets a copy.
ModelLanx* UnitProduceManager::createModelHero(const HeroDataLanxPosition& position) {
  const HeroDataLanx& hero = *position.heroData;
  tables::XmlLanxUnitData* kind = lane_.arena.kind(hero.modelType);
  if (!kind) return nullptr;
  // Writing the hero's level and gains into the shared record would change all units of that type.
  auto record = kind->dataLanx->copy();
  record->level = hero.level;
  // The order has to match the property numbers that index `gains`.
  const double own[] = {hero.maxHp, hero.atkPhys, hero.defPhys, hero.atkMagic, hero.defMagic};
  for (int property = 0; property < tables::DataLanx::PropertyCount; ++property)
    record->gains[property].hero = own[property];
  ModelLanx* unit =
      createSoldier(hero.modelType, Side::Right, {.column = position.col, .id = hero.id, .record = record});
  // `createSoldier` has given the hero a walking speed; without this reset it would walk off its
  // position.
  unit->velocity = {};
  return unit;
}

ModelBoss* UnitProduceManager::createModelBoss(int type, int column) {
  auto boss = build<ModelBoss>(type);
  if (!boss) return nullptr;
  boss->setSide(Side::Right);
  // Unlike soldiers, a boss gets no difficulty factor on its hit points.
  boss->setHp(boss->data->maxHp_final());
  setPosition(*boss, {double(LanxCoord::getXLocFromCol(column, LanxCoord::Right)), double(LanxCoord::STAND_Y)});
  boss->isPushIn = true;
  pushUnitToManager(boss, {}, addedEvent(*boss));
  return boss.get();
}

void UnitProduceManager::createModelBullet(ModelLanx& host, ModelLanx& target) {
  const tables::DataLanx& data = *host.data;
  bool isLobbed = data.atkStyleType == 2;
  base::Ref<BulletBean> bullet;
  if (isLobbed)
    bullet = build<BulletWaterMelon>(data.atkBulletType, host);
  else
    bullet = build<BulletBean>(data.atkBulletType, host);
  if (!bullet) return;
  bullet->setSide(host.side());
  base::Point from = data.atkEmitterPoint();
  // The emitter offset is mirrored with the direction of fire: for a host at x 400 and an offset
  // of 30, the bullet starts at 370 if `ahead` is -1.
  from = host.position() + base::Point{from.x * LanxCoord::ahead(host.side()), from.y};
  setPosition(*bullet, {std::trunc(from.x), std::trunc(from.y)});
  // Needs the bullet's final position and speed, so it follows `setSide` and `setPosition`.
  if (isLobbed) aim(static_cast<BulletWaterMelon&>(*bullet), target);
  pushUnitToManager(bullet, {}, SYNC_MODEL_BULLET_VIEW_ADDED);
}

// Aims the bullet at the point where the target will be when it lands.
void UnitProduceManager::aim(BulletWaterMelon& bullet, const ModelLanx& target) const {
  constexpr int kMiddleOfBody = 40;
  bullet.atkTarget = const_cast<ModelLanx*>(&target);
  base::Point distance = target.position() - bullet.position();
  // This is the speed at which the gap closes. A bullet at 300 and a target approaching at -50
  // give 350, so a distance of 700 takes 2 seconds. A paused target keeps its `velocity` but
  // doesn't move, so it counts as 0.
  double speed = bullet.velocity.x - (target.pausedMoving ? 0 : target.velocity.x);
  bullet.velocity.y = MathLanx::getParabolaYSpd(
      base::truncate(distance.x), base::truncate(distance.y - kMiddleOfBody), base::truncate(speed));
  bullet.acceleration.y = MathLanx::GRAVITY_ACCELERATION;
  // Reaching the ground counts as leaving the boundary, which makes the bullet explode. The upper
  // limit leaves room for the arc.
  bullet.setYBoundary(-1000, LanxCoord::STAND_Y);
}

// The area gets no hit points or collision shapes of its own, and `isPushIn` stays false.
void UnitProduceManager::createModelMagic(const tables::MagicData& magic, Side side, int column) {
  auto area = base::make<ModelLanx>(lane_, magic.data);
  area->data->resIndex = magic.resIndex;
  area->setSide(side);
  setPosition(*area, {double(LanxCoord::getXLocFromCol(column)), double(LanxCoord::STAND_Y)});
  pushUnitToManager(area, {}, SYNC_MODEL_MAGIC_VIEW_ADDED);
}

void UnitProduceManager::copyModelLanx(const ModelLanx& source, int column) {
  auto copy = base::make<ModelLanx>(lane_, source.data);
  copy->body = source.body;
  copy->reach = source.reach;
  copy->setSide(source.side());
  // The copy starts with full hit points, whatever the source has left. Its buffs and AI counters
  // also start afresh.
  copy->setHp(copy->data->maxHp_final());
  // Must follow `setSide`, which would derive the speed from the copy's initial velocity instead
  // of the source's.
  copy->velocity = source.velocity;
  copy->pausedMoving = source.pausedMoving;
  copy->isPushIn = source.isPushIn;
  setPosition(*copy, {double(LanxCoord::getXLocFromCol(column)), double(LanxCoord::STAND_Y)});
  pushUnitToManager(copy, {}, addedEvent(*copy));
}

void UnitProduceManager::pushUnitToManager(
    const base::Ref<ModelLanx>& unit, const Arrival& arrival, core::Event<ModelLanx&> event) {
  arena::Arena& arena = lane_.arena;
  bool drops = arrival.appearType == Arrival::Drops, bursts = arrival.appearType == Arrival::Bursts;
  // Without a given id, the unit takes the lane's next number. It needs the id before it enters
  // and is announced.
  unit->id = arrival.id >= 0 ? arrival.id : lane_.totalRoleIndex_++;
  if (drops)
    lane_.dropIn(*unit);
  else
    lane_.enter(*unit);
  // Announced before `DropsIn` or `Bursts` is sent, so that a view created on this event can
  // receive them.
  arena.send(event, *unit);
  if ((drops || bursts) && unit->side() == Side::Left) arena.send(SYNC_HELL_DOOR_JOKER_ACTION, Joker::Casts);
  // A summoned unit that drops in sends only `DropsIn`, not `Bursts` as well.
  if (drops) return unit->events.send(UnitEvent::DropsIn);
  if (bursts || arrival.isSummon) unit->events.send(UnitEvent::Bursts);
}

}  // namespace lane
