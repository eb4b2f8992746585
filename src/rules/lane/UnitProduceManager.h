#pragma once
// Builds all that comes onto the lane: from its definition, at its place, with hit points, speed and side.
#include "rules/lane/LanxManager.h"

namespace lane {

class UnitProduceManager {
 public:
  explicit UnitProduceManager(LanxManager& lane) : lane_(lane) {}

  // None when there is no such kind. Nor does a soldier come through a gate that is shut, or into a crowd.
  ModelBase* createModelBase(int hp, Side side);
  ModelLanx* createSoldier(int type, Side side, const Arrival& arrival);
  ModelLanx* createModelHero(const HeroDataLanxPosition& place);
  ModelBoss* createModelBoss(int type, int column);
  void createModelBullet(ModelLanx& host, ModelLanx& target);
  void createModelMagic(const tables::MagicData& magic, Side side, int column);
  void copyModelLanx(const ModelLanx& source, int column);

 private:
  template <class Unit, class... Rest>
  base::Ref<Unit> build(int type, Rest&&... rest);  // with shapes and speed
  void aim(BulletWaterMelon& bullet, const ModelLanx& target) const;
  void pushUnitToManager(const base::Ref<ModelLanx>& unit, const Arrival& arrival, core::Event<ModelLanx&> event);

  LanxManager& lane_;
};

}  // namespace lane
