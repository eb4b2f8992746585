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

using DataLanxUnit = Definitions<XmlLanxUnitData>;

}  // namespace tables
