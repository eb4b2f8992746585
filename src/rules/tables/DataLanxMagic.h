#pragma once
// Definitions of magics. A magic either creates areas on the lane, which affect the units in them, or summons units.
#include "rules/tables/DataLanx.h"
#include "rules/tables/Definitions.h"

namespace tables {

struct MagicData : base::Object {
  int magicType = 0, resIndex = 0, summonID = 0, manaCost = 0, coolDownTime = 0;
  int magicRangeType = 0, magicRangeSize = 1;
  int magicTargetType = 0;  // 0: the caster's enemies; else the caster's own side
  // Values of `magicAutoTargetType`, for a magic that chooses its target itself: the caster, the most damaged unit, the
  // unit with the fewest buffs, or a point just ahead of the caster, where a summoned unit appears.
  enum Aim { Caster, LessHp, LessBuff, Summon };
  int magicAutoTargetType = -1;
  // Values of `resIndex`: how the lane shows the areas of this magic.
  enum Look {
    Invisible = 0,
    Antibiotic = 10004,
    Glucose = 10005,
    Stench = 10006,
    Explosion = 40000,
    LastExplosion = 40002
  };
  static constexpr int kLooks[] = {Invisible, Antibiotic, Glucose, Stench, Explosion, Explosion + 1, LastExplosion};
  bool isNoMansLandValid = true;                      // can be cast where there is no unit
  base::Ref<DataLanx> data = base::make<DataLanx>();  // stats of the areas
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
};

using DataLanxMagic = Definitions<XmlLanxMagicData>;

}  // namespace tables
