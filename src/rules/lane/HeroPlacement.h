#pragma once
// Heroes that the player owns stand on cells of the lane's left side, where he has put them. No level offers it yet: a
// screen fills `heroesOwn` and places them.
#include "rules/arena/Arena.h"

namespace lane {

class LanxManager;
class ModelLanx;

struct HeroDataLanx : base::Object {
  int id = 0;  // also of his unit on the lane
  int level = 0, exp = 0;
  int modelType = 0, resIndex = 0, magicID = 0;
  int maxHp = 0, atkPhys = 0, defPhys = 0, atkMagic = 0, defMagic = 0;
};

struct HeroDataLanxPosition {
  base::Ref<HeroDataLanx> heroData;
  int col = 0;
};

class HeroPlacement {
 public:
  static constexpr core::Event SYNC_HERO_DEAD_EVENT{"syncherodaraevent"};  // the hero's id

  explicit HeroPlacement(LanxManager& lane) : lane_(lane) {}

  std::vector<base::Ref<HeroDataLanx>> heroesOwn;
  const std::vector<HeroDataLanxPosition>& getHeroLocations() const { return heroesLocation_; }
  const HeroDataLanxPosition* getHeroInLocation(int col) const;
  bool pushHeroToLocation(const HeroDataLanxPosition& place);  // false: the cell is taken, or he stands already
  void removeHeroFromLocation(int col);                        // he leaves the lane
  void unitLeft(const ModelLanx& unit);                        // by the lane: for good

 private:
  LanxManager& lane_;
  std::vector<HeroDataLanxPosition> heroesLocation_;
};

}  // namespace lane
