#pragma once
// What magics do: put areas that act on whom they reach, or bring units.
#include "rules/tables/DataLanx.h"
#include "rules/tables/Definitions.h"

namespace tables {

struct MagicStats {
  int magicType = 0, resIndex = 0, summonID = 0, manaCost = 0, coolDownTime = 0;
  int magicRangeType = 0, magicRangeSize = 1;
  int magicTargetType = 0;  // 0 the caster's enemies, else its own side
  enum Aim { Caster, LessHp, LessBuff, Summon };
  int magicAutoTargetType = -1;
  bool isNoMansLandValid = true;  // areas may lie where nobody stands
};
struct MagicData : base::Object, MagicStats {
  base::Ref<DataLanx> data = base::make<DataLanx>();  // of the areas
};

class XmlLanxMagicData : public base::Object {
 public:
  static constexpr int MAGIC_TYPE_ATTACK = 0, MAGIC_TYPE_CALL = 1;
  static constexpr const char* kFile = "MagicXml/Magic_{}.xml";

  int ID = 0;
  std::string Name;
  int ActivateDelayTime = 0, EffectiveCounts = 0, DurationTime = 0;
  int SummonViewType = -1;
  std::string SummonName;
  base::Ref<MagicData> magicData = base::make<MagicData>();

  int id() const { return ID; }
  void read(const platform::Xml& root);
  base::Ref<XmlLanxMagicData> copy() const;  // for one battle
};

using DataLanxMagic = Definitions<XmlLanxMagicData>;

}  // namespace tables
