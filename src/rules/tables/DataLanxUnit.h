#pragma once
// Definitions of all kinds of units: soldiers, enemies, bullets, units that magics summon, and the two bases.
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
  core::Collision collisionDef, collisionAtk;  // shapes of its body, and of its attack

  int id() const { return ID; }
  void read(const platform::Xml& root);
};

using DataLanxUnit = Definitions<XmlLanxUnitData>;

}  // namespace tables
