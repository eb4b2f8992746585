#pragma once
// Casts one magic: chooses its target and creates its areas or summoned soldiers there. Other code calls
// `LanxManager::syncMagicUsed` instead.
#include "rules/lane/LanxManager.h"

namespace lane {

class MagicHandler {
 public:
  MagicHandler(LanxManager& lane, const arena::CastRequest& request);
  void useMagicAction();

  // Picks a random magic by weight, or returns null if all weights are 0.
  static const tables::MagicDataAuto* selectAutoMagicRandom(
      const std::vector<tables::MagicDataAuto>& magics, base::Random& random);

 private:
  bool isForEnemies() const { return magic_->magicTargetType == 0; }
  Side targetSide() const { return isForEnemies() ? arena::opposite(request_.side) : request_.side; }
  std::optional<Cell> getAutoTargetPoint() const;
  ModelLanx* mostDamaged() const;
  ModelLanx* leastBuffed() const;
  bool isInReach(const ModelLanx& unit) const;
  bool isMagicForbidden(Cell target) const;
  bool isColumnTaken(int column) const;
  std::vector<int> getRangePts(Cell target) const;  // the columns in which areas or soldiers appear
  void addCastersStrength();

  LanxManager& lane_;
  const arena::CastRequest& request_;
  base::Ref<ModelLanx> caster_;
  base::Ref<tables::MagicData> magic_;
};

}  // namespace lane
