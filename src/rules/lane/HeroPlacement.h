#pragma once
// Heroes stand on the lane where the player has put them, and fight for him. They never walk. Their magic goes where
// he points, and cools down on the battle's clock.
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
  static constexpr core::Event<int> SYNC_HERO_DEAD_EVENT{"syncherodaraevent"};  // the hero's id
  inline static std::vector<HeroDataLanx> heroesOwn;                            // whom the player has, in all battles

  explicit HeroPlacement(LanxManager& lane) : lane_(lane) {}

  std::vector<HeroDataLanx>& heroes();  // this battle's own records of them, which stay where they are
  const std::vector<HeroDataLanxPosition>& getHeroLocations() const { return heroesLocation_; }
  const HeroDataLanxPosition* getHeroInLocation(int col) const;  // whose body a finger meets there
  bool isHero(int unit) const;
  bool isIntoBattle(const HeroDataLanx& hero) const;
  bool canStand(const HeroDataLanx& hero, int col) const;  // on the lane, and clear of other heroes and the bases

  bool pushHeroToLocation(const HeroDataLanxPosition& place);  // false: he can't stand there, or stands, or has fallen
  void removeHeroFromLocation(HeroDataLanx& hero);             // he leaves the lane, and keeps his wounds
  void unitLeft(const ModelLanx& unit);                        // by the lane: for good

  double magicCooled(const HeroDataLanx& hero) const;  // the share of its time that has passed; 1: it can be used
  bool useMagic(HeroDataLanx& hero, int col);          // false: it cools, or he isn't there

 private:
  LanxManager& lane_;
  std::vector<HeroDataLanx> heroes_;
  std::vector<HeroDataLanxPosition> heroesLocation_;
};

}  // namespace lane
