#pragma once
// One cast: where a magic goes, and what it puts there. Others ask through `LanxManager::syncMagicUsed`.
#include "rules/lane/LanxManager.h"

namespace lane {

class MagicHandler {
 public:
  MagicHandler(LanxManager& lane, const arena::CastRequest& request);
  void useMagicAction();
  static const tables::MagicDataAuto* selectAutoMagicRandom(
      const std::vector<tables::MagicDataAuto>& magics, base::Random& random);  // none when all weigh nothing

 private:
  enum class Use { Usable, NoMagic, NobodyThere, Taken };
  Use isMagicCannotUsed(Cell target) const;
  std::vector<int> getRangePts(Cell target) const;  // columns
  std::optional<Cell> getAutoTargetPoint() const;
  bool isTaken(Side side, int column) const;  // by a body strictly inside the column
  void createModelMagic(int column);
  void createModelSummon(int column);
  void addCastersStrength();

  LanxManager& lane_;
  const arena::CastRequest& request_;
  ModelLanx* caster_;
  tables::XmlLanxMagicData* magic_;
};

}  // namespace lane
