#pragma once
// Creates all objects on the lane from their definitions, and places them there.
#include "rules/lane/LanxManager.h"

namespace lane {

class UnitProduceManager {
 public:
  explicit UnitProduceManager(LanxManager& lane) : lane_(lane) {}

  // These functions return null if the type doesn't exist. `createSoldier` also returns null for enemies once the
  // player has won, and if the side has too many soldiers in versus play.
  ModelBase* createModelBase(int hp, Side side);
  ModelLanx* createSoldier(int type, Side side, const Arrival& arrival);
  ModelLanx* createModelHero(const HeroDataLanxPosition& position);
  ModelBoss* createModelBoss(int type, int column);
  void createModelBullet(ModelLanx& host, ModelLanx& target);
  void createModelMagic(const tables::MagicData& magic, Side side, int column);
  void copyModelLanx(const ModelLanx& source, int column);

 private:
  template <class Unit, class... Rest>
  base::Ref<Unit> build(int type, Rest&&... rest);  // creates a unit with the body, reach and speed of its type
  void aim(BulletWaterMelon& bullet, const ModelLanx& target) const;
  void pushUnitToManager(const base::Ref<ModelLanx>& unit, const Arrival& arrival, core::Event<ModelLanx&> event);

  LanxManager& lane_;
};

}  // namespace lane
