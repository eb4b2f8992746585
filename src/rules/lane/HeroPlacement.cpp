#include "rules/lane/HeroPlacement.h"

#include "rules/lane/UnitProduceManager.h"

namespace lane {

const HeroDataLanxPosition* HeroPlacement::getHeroInLocation(int col) const {
  auto found = std::ranges::find(heroesLocation_, col, &HeroDataLanxPosition::col);
  return found == heroesLocation_.end() ? nullptr : &*found;
}

bool HeroPlacement::pushHeroToLocation(const HeroDataLanxPosition& place) {
  if (getHeroInLocation(place.col) || lane_.unit(place.heroData->id)) return false;
  if (!UnitProduceManager(lane_).createModelPlant(place)) return false;
  heroesLocation_.push_back(place);
  return true;
}

void HeroPlacement::removeHeroFromLocation(int col) {
  const HeroDataLanxPosition* place = getHeroInLocation(col);
  if (!place) return;
  ModelLanx* unit = lane_.unit(place->heroData->id);
  std::erase_if(heroesLocation_, [col](const auto& other) { return other.col == col; });
  if (unit) unit->leave();
}

void HeroPlacement::unitLeft(const ModelLanx& unit) {
  auto isHis = [&](const HeroDataLanxPosition& place) { return place.heroData->id == unit.id; };
  if (std::erase_if(heroesLocation_, isHis) > 0) lane_.battle.tell(SYNC_HERO_DEAD_EVENT, unit.id);
}

}  // namespace lane
