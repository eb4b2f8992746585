/*
 * Keeps track of which heroes stand on the lane, and where they were placed. `heroes_` holds the
 * battle's copies, and `heroesLocation_` points into them. `pushHeroToLocation` adds a position
 * and creates the unit; `removeHeroFromLocation` and `onUnitLeft` erase the position again.
 * Cooldowns are stored in the hero's data, so they outlast its unit.
 */
#include "rules/lane/HeroPlacement.h"

#include "rules/lane/UnitProduceManager.h"

namespace lane {

std::vector<HeroDataLanx>& HeroPlacement::heroes() {
  // Copied on the first call, so later changes to `ownedHeroes` don't reach this battle.
  if (heroes_.empty()) heroes_ = ownedHeroes;
  return heroes_;
}

// Returns the nearest hero that the finger touches. The finger is wider than most heroes.
const HeroDataLanxPosition* HeroPlacement::getHeroInLocation(int col) const {
  constexpr double kFinger = 24;
  const HeroDataLanxPosition* found = nullptr;
  double nearest = 0;
  for (const HeroDataLanxPosition& position : heroesLocation_) {
    const ModelLanx* unit = lane_.unit(position.heroData->id);
    if (!unit) continue;
    auto body = unit->body->getHorizBoundary();
    double reach = kFinger;
    if (body) reach = std::max<double>(kFinger, body->second);
    double distance = std::abs(unit->x() - LanxCoord::getXLocFromCol(col));
    // At equal distance, the hero that was placed first wins.
    if (distance > reach || (found && distance >= nearest)) continue;
    found = &position;
    nearest = distance;
  }
  return found;
}

bool HeroPlacement::isHero(int unit) const { return std::ranges::count(heroes_, unit, &HeroDataLanx::id) > 0; }

bool HeroPlacement::isIntoBattle(const HeroDataLanx& hero) const {
  // Compares addresses, so `hero` has to be an element of `heroes()`, not a copy.
  return std::ranges::count(heroesLocation_, &hero, &HeroDataLanxPosition::heroData) > 0;
}

bool HeroPlacement::canStand(const HeroDataLanx& hero, int col) const {
  auto* kind = lane_.arena.kind(hero.modelType);
  if (!kind || !LanxCoord::isCellValid({0, col})) return false;
  base::Point at{double(LanxCoord::getXLocFromCol(col, LanxCoord::Right)), double(LanxCoord::STAND_Y)};
  auto overlaps = [&](const ModelLanx* unit) {
    // Both bodies are tested at the same height, so a unit's random vertical offset doesn't
    // matter.
    return unit && kind->collisionDef.hitTestObject(*unit->body, at, {unit->x(), at.y});
  };
  auto isTaken = [&](const HeroDataLanxPosition& position) { return overlaps(lane_.unit(position.heroData->id)); };
  return !overlaps(lane_.baseOf(Side::Left)) && !overlaps(lane_.baseOf(Side::Right)) &&
         std::ranges::none_of(heroesLocation_, isTaken);
}

bool HeroPlacement::pushHeroToLocation(const HeroDataLanxPosition& position) {
  const HeroDataLanx& hero = *position.heroData;
  // The id is looked up among units in the air too, so a hero that is being knocked back can't be
  // placed twice.
  if (lane_.unit(hero.id) || !canStand(hero, position.col)) return false;
  heroesLocation_.push_back(position);
  UnitProduceManager(lane_).createModelHero(position);
  return true;
}

void HeroPlacement::removeHeroFromLocation(HeroDataLanx& hero) {
  base::Ref<ModelLanx> unit = lane_.unit(hero.id);
  if (!unit || !isIntoBattle(hero)) return;
  // Erased before `leave`, so that `onUnitLeft` no longer finds the hero and doesn't report it as
  // dead.
  std::erase_if(heroesLocation_, [&](const auto& position) { return position.heroData == &hero; });
  unit->leave();
}

void HeroPlacement::onUnitLeft(const ModelLanx& unit) {
  auto isSameHero = [&](const HeroDataLanxPosition& position) { return position.heroData->id == unit.id; };
  auto position = std::ranges::find_if(heroesLocation_, isSameHero);
  if (position == heroesLocation_.end()) return;
  heroesLocation_.erase(position);
  lane_.arena.send(SYNC_HERO_DEAD_EVENT, unit.id);
}

double HeroPlacement::cooldownProgress(const HeroDataLanx& hero) const {
  double time = hero.magicCoolingEndTime - hero.magicCoolingStartTime;
  // From 4000 to 10000, a clock at 7000 gives 3000 / 6000 = 0.5. A hero without a cooldown period
  // is ready at once.
  return time > 0 ? std::min(1., (lane_.totalMissionTime - hero.magicCoolingStartTime) / time) : 1;
}

bool HeroPlacement::useMagic(HeroDataLanx& hero, int col) {
  if (!isIntoBattle(hero) || cooldownProgress(hero) < 1) return false;
  // The cooldown starts before the cast and isn't taken back if the magic finds no valid target.
  hero.magicCoolingStartTime = lane_.totalMissionTime;
  hero.magicCoolingEndTime = hero.magicCoolingStartTime + hero.magicCoolTime;
  lane_.arena.cast({.caster = hero.id, .magic = hero.magicID, .side = Side::Right, .target = Cell{0, col}});
  return true;
}

}  // namespace lane
