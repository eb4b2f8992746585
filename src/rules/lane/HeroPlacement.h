#pragma once
// Heroes that the player places on the lane. They fight there, but never walk. The player also aims their magic, which
// has a cooldown.
#include "rules/arena/Arena.h"
#include "rules/tables/HeroDataLanx.h"

namespace lane {

class LanxManager;
class ModelLanx;
using tables::HeroDataLanx;

struct HeroDataLanxPosition {
  HeroDataLanx* heroData = nullptr;
  int col = 0;
};

class HeroPlacement {
 public:
  static constexpr core::Event<int> SYNC_HERO_DEAD_EVENT{"syncherodaraevent"};  // id of a hero that has died
  inline static std::vector<HeroDataLanx> ownedHeroes;

  explicit HeroPlacement(LanxManager& lane) : lane_(lane) {}

  std::vector<HeroDataLanx>& heroes();  // this battle's copies of `ownedHeroes`; their addresses stay valid
  const std::vector<HeroDataLanxPosition>& getHeroLocations() const { return heroesLocation_; }
  // The hero that a touch in this column selects, or null.
  const HeroDataLanxPosition* getHeroInLocation(int col) const;
  bool isHero(int unit) const;
  bool isIntoBattle(const HeroDataLanx& hero) const;
  // Whether the place is on the lane, and free of other heroes and the bases.
  bool canStand(const HeroDataLanx& hero, int col) const;

  // False if the hero can't be placed there, or is already on the lane.
  bool pushHeroToLocation(const HeroDataLanxPosition& position);
  // The player takes the hero off the lane.
  void removeHeroFromLocation(HeroDataLanx& hero);
  // Called when any unit dies or leaves the lane. The player can then place the hero again, with all hit points.
  void onUnitLeft(const ModelLanx& unit);

  // The part of the cooldown that has passed, from 0 to 1. At 1, the magic is ready.
  double cooldownProgress(const HeroDataLanx& hero) const;
  bool useMagic(HeroDataLanx& hero, int col);  // false if the magic isn't ready or the hero isn't on the lane

 private:
  LanxManager& lane_;
  std::vector<HeroDataLanx> heroes_;
  std::vector<HeroDataLanxPosition> heroesLocation_;
};

}  // namespace lane
