#pragma once
// The kinds of units: soldiers of both sides, what they shoot, what magics bring, and the two bases.
#include <span>

#include "engine/core/Collision.h"
#include "rules/tables/DataLanx.h"
#include "rules/tables/Definitions.h"

namespace tables {

class XmlLanxUnitData : public base::Object {
 public:
  static constexpr const char* kFile = "LanxUnitXml/Unit_{}.xml";

  int ID = 0;
  std::string Name;
  double MoveSpeed = 0;
  base::Ref<DataLanx> dataLanx = base::make<DataLanx>();
  core::Collision collisionDef, collisionAtk;  // its body, and what its attack touches

  int id() const { return ID; }
  void read(const platform::Xml& root);
  base::Ref<XmlLanxUnitData> copy() const;  // for one battle
};

// What research adds to the units of one type, by `DataLanx::Property`.
struct SoldierStrengthenGain {
  int _soldierType = -1;
  int absolute[DataLanx::PropertyCount] = {};
  double ratio[DataLanx::PropertyCount] = {};
};

class DataLanxUnit : public Definitions<XmlLanxUnitData> {
 public:
  static DataLanxUnit& instance();

  // Research writes its gains into each definition that is read.
  std::function<void(XmlLanxUnitData&)> syncSingleUnitLanxData;

  // These reach the units on the lane, too; not those kinds that are read later.
  void setUnitTechBuffs(const SoldierStrengthenGain& gain);
  void clearUnitTechBuffs();
  void clearUnitModeBuffs();

 private:
  void added(XmlLanxUnitData& unit) override {
    if (syncSingleUnitLanxData) syncSingleUnitLanxData(unit);
  }
};

}  // namespace tables
