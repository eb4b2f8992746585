/*
 * Owns the units of a battle and moves them between two states: on the ground, listed in `sides_`
 * by position, or in the air, listed in `flights_`. `fly` takes a unit off the ground,
 * `tickFlights` moves it, and `enter` puts it back once it has landed. New units come from
 * `UnitProduceManager`, and magics go to `MagicHandler`. Many calls here can remove units, so
 * loops run over copies and a local `Ref` keeps a unit alive while it is handled.
 */
#include "rules/lane/LanxManager.h"

#include "rules/lane/MagicHandler.h"
#include "rules/lane/UnitProduceManager.h"
#include "rules/profile/Codes.h"

namespace lane {
namespace {

// A larger x is ahead on the left side, a smaller x on the right. Units at the same x aren't ahead
// of each other, which keeps the sort stable.
bool isAhead(const ModelLanx& a, const ModelLanx& b) { return (a.x() - b.x()) * LanxCoord::ahead(a.side()) > 0; }

}  // namespace

LanxManager::LanxManager(arena::Arena& a)
    : arena(a), mana(a), schedules(*this), heroes(*this), totalRoleIndex_(a.decides() ? OWN_IDS : GUESTS_OWN_IDS) {
  arena.lane = this;
  if (arena.mode.hasLevelEnemies) schedules.initEnemySchedules(arena.scene());
}

LanxManager* LanxManager::getExistInstance() {
  return arena::Arena::current() ? arena::Arena::current()->lane : nullptr;
}

void LanxManager::tick(int milliseconds) {
  arena.laneTime.tick(milliseconds);
  tickFlights(milliseconds / 1000.);
  PhysicsManager::tick(milliseconds);
}

void LanxManager::tickLogic(int milliseconds) {
  totalMissionTime += milliseconds;
  // New enemies arrive before the sort, so the lists are in order when the tick ends.
  schedules.intervalCheckEnemySchedule();
  sort(Side::Right);
  sort(Side::Left);
}

void LanxManager::later(int milliseconds, std::function<void()> function) {
  // Without a delay, the function has finished before `later` returns.
  if (milliseconds > 0)
    arena.laneTime.after(milliseconds, std::move(function));
  else
    function();
}

// --- Adding units ---

ModelBase* LanxManager::createModelBase(int hp, Side side) {
  bases_[int(side)] = UnitProduceManager(*this).createModelBase(hp, side);
  return baseOf(side);
}

ModelLanx* LanxManager::summonSelfSoldier(int type, const Arrival& arrival) {
  return UnitProduceManager(*this).createSoldier(type, Side::Right, arrival);
}

ModelLanx* LanxManager::summonEnemySoldier(int type, const Arrival& arrival) {
  return UnitProduceManager(*this).createSoldier(type, Side::Left, arrival);
}

void LanxManager::syncMagicUsed(const arena::CastRequest& request) {
  using profile::MagicConst;
  constexpr int kClockMs = 1000, kLevels = 10;
  bool isFreezer = request.magic >= MagicConst::MAGIC_ID_GERMS_FREEZER &&
                   request.magic <= MagicConst::MAGIC_ID_GERMS_FREEZER + kLevels;
  // Sent before the delay, so listeners hear of a freezer a second before it acts.
  if (request.side == Side::Left && !request.byUnit) arena.send(NTF_MAGIC_USED, request.magic);
  // The request is copied because it may be gone by then. The handler looks up the caster only
  // when it runs, so a caster that has left in the meantime is null.
  later(isFreezer ? kClockMs : 0, [this, request] { MagicHandler(*this, request).useMagicAction(); });
}

void LanxManager::syncModelLanxBulletAdded(ModelLanx& host, ModelLanx& target) {
  UnitProduceManager(*this).createModelBullet(host, target);
}

void LanxManager::syncCopyModelLanx(const ModelLanx& unit, int column) {
  UnitProduceManager(*this).copyModelLanx(unit, column);
}

// --- Finding units ---

// Insertion sort: the lists are almost sorted already, and units in the same place must keep their order.
void LanxManager::sort(Side side) {
  Units& units = sides_[int(side)];
  for (std::size_t i = 1; i < units.size(); ++i)
    for (std::size_t at = i; at > 0 && isAhead(*units[at], *units[at - 1]); --at) std::swap(units[at], units[at - 1]);
}

void LanxManager::enter(ModelLanx& unit) {
  // Ids can only collide after a wrong message from the other device. The older unit leaves then.
  if (ModelLanx* before = this->unit(unit.id); before && before != &unit) before->leave();
  add(unit.id, &unit);
  // Units without `isPushIn` can be found by id, but never appear in `units`.
  if (!unit.isPushIn) return;
  sides_[int(unit.side())].push_back(&unit);
  sort(unit.side());
}

void LanxManager::removeFromManager(ModelLanx& unit) {
  // The lists may hold the last references to the unit, which is still needed below.
  base::Ref<ModelLanx> keepAlive = &unit;
  remove(&unit);
  std::erase(sides_[int(unit.side())], &unit);
  std::erase_if(flights_, [&](const Flight& flight) { return flight.unit == &unit; });
}

void LanxManager::removeEarly(ModelLanx& unit) {
  removeFromManager(unit);
  // Set before the event, so that its receivers can tell this from an ordinary departure.
  unit.isRemovedEarly = true;
  unit.events.send(UnitEvent::Leaves);
}

LanxManager::Units LanxManager::getForceAllUnits(Side side, bool withBase) const {
  Units all = units(side);
  if (!withBase) std::erase_if(all, [](const auto& unit) { return unit->isBase(); });
  return all;
}

void LanxManager::eachUnit(const std::function<void(ModelLanx&)>& function) const {
  items().each([&](const base::Ref<core::PhysicsItem>& item) { function(static_cast<ModelLanx&>(*item)); });
  // Loops over a copy, since the function may start or end flights.
  for (const auto& flight : std::vector(flights_)) function(*flight.unit);
}

ModelLanx* LanxManager::unit(int id) const {
  // Units in the air have been removed from the physics items, so `find` alone would miss them.
  for (const Flight& flight : flights_)
    if (flight.unit->id == id) return flight.unit.get();
  return static_cast<ModelLanx*>(find(id));
}

int LanxManager::countSoldiers(Side side) const {
  auto isTheirs = [side](const Flight& flight) { return flight.unit->side() == side; };
  // The 1 is the base, which has to be in the list. With the base and three soldiers on the ground
  // and one in the air, this is 4 - 1 + 1 = 4.
  return int(units(side).size() - 1 + std::ranges::count_if(flights_, isTheirs));
}

ModelLanx* LanxManager::getBoss() const {
  auto boss = std::ranges::find_if(units(Side::Right), &ModelLanx::isBoss, &base::Ref<ModelLanx>::operator*);
  return boss == units(Side::Right).end() ? nullptr : boss->get();
}

ModelLanx* LanxManager::getFrontUnit(Side side) const {
  return units(side).empty() ? nullptr : units(side).front().get();
}

int LanxManager::columnBeforeFront(Side caster) const {
  constexpr int kAhead = 30;
  // If the left side's front unit is in column 200, the right side gets 200 + 30 = 230. From 650
  // it would be 680, which is cut to 663. The opponent needs at least its base on the lane.
  int column = getFrontUnit(arena::opposite(caster))->column() - kAhead * LanxCoord::ahead(caster);
  return std::clamp(column, 0, LanxCoord::GRID_COUNT_X - 1);
}

ModelLanx* LanxManager::getFrontSpecialFlagUnit(int specialFlag, Side side) const {
  if (specialFlag < 0) return getFrontUnit(side);
  for (const auto& unit : units(side))
    if (unit->specialFlag == specialFlag) return unit.get();
  return nullptr;
}

bool LanxManager::isOccupied(Side side, int column, int type, bool containUnreal) const {
  int left = LanxCoord::getXLocFromCol(column);
  return std::any_of(units(side).begin(), units(side).end(), [&](const auto& unit) {
    // Column 10 begins at x = 40, so a unit at 40.5 counts, but not one at 40 or 41.
    return unit->x() > left && unit->x() < left + 1 && (type < 0 || unit->data->type == type) &&
           (containUnreal || !unit->data->isBodyUnreal);
  });
}

// --- Damage ---

void LanxManager::doDamageToUnit(ModelLanx& unit, int damage, bool knocksBack) {
  // The hit can take the unit off the lane, and it is still used afterwards.
  base::Ref<ModelLanx> keepAlive = &unit;
  if (!unit.beHurtDirectly(damage) && knocksBack) unit.beKnockedBack();
}

void LanxManager::doDamageToFrontUnit(Side side, int damage, bool knocksBack) {
  if (ModelLanx* unit = getFrontUnit(side)) doDamageToUnit(*unit, damage, knocksBack);
}

void LanxManager::doAllUnitsDead(Side side, bool withBase) {
  for (const auto& flight : std::vector(flights_))
    if (flight.unit->side() == side) flight.unit->beDead();
  for (const auto& unit : getForceAllUnits(side, withBase)) unit->beDead();
}

// --- Units in the air ---

void LanxManager::fly(ModelLanx& unit, const Flight& flight) {
  base::Ref<ModelLanx> keepAlive = &unit;
  // Has to come before the new flight is added, since it erases all flights of this unit.
  removeFromManager(unit);
  flights_.push_back(flight);
}

void LanxManager::knockBack(ModelLanx& unit) {
  bool isFlying =
      std::any_of(flights_.begin(), flights_.end(), [&](const Flight& flight) { return flight.unit == &unit; });
  // A unit in the air isn't knocked back again, so repeated hits can't keep it there.
  if (isFlying) return;
  // Y grows downward, so -400 is up. The unit rises about 400² / (2 * 1350) = 59 px and lands
  // after some 0.6 s, about 89 px back. The bounce adds about 30 px, unless an end of the lane
  // stops it.
  fly(unit, {&unit, {-150. * LanxCoord::ahead(unit.side()), -400}, 1350, std::trunc(unit.y()), 2});
  unit.events.send(UnitEvent::KnockedBack);
}

void LanxManager::dropIn(ModelLanx& unit) {
  constexpr int kHeight = 300;
  // Read before the unit is raised, since this is where it has to land.
  double floor = unit.y();
  unit.setY(floor - kHeight);
  fly(unit, {&unit, {}, 250, floor, 1});
}

// In versus play, units can't be knocked back beyond the left end of the lane.
void LanxManager::tickFlights(double seconds) {
  const int leftEnd = arena.mode.isVersus() ? LanxCoord::INIT_X : 0;
  // Landed units enter only after the loop, because `enter` and the receivers of `Landed` can
  // change `flights_`.
  Units landed;
  std::erase_if(flights_, [&](Flight& flight) {
    if (!flight.move(seconds, leftEnd)) return false;
    landed.push_back(flight.unit);
    return true;
  });
  for (const auto& unit : landed) {
    enter(*unit);
    unit->events.send(UnitEvent::Landed);
  }
}

// Each time it touches the ground, it bounces with half its horizontal speed.
bool LanxManager::Flight::move(double seconds, int leftEnd) {
  velocity.y += gravity * seconds;
  unit->setX(std::clamp<double>(unit->x() + velocity.x * seconds, leftEnd, LanxCoord::LANX_RIGHT_LIMIT_X));
  unit->setY(std::min(unit->y() + velocity.y * seconds, floor));
  if (unit->y() < floor) return false;
  // The upward speed is the same after each landing, about 267 px/s, however fast the unit fell.
  velocity = {velocity.x / 2, -400 / 1.5};
  // A unit that drops in has one landing and stays at once; a knocked back one has two, so it
  // bounces once.
  return --landings == 0;
}

}  // namespace lane
