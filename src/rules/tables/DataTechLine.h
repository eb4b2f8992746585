#pragma once
// Definitions of research lines, of the player and of the enemies: what each level costs and improves.
#include <map>

#include "rules/tables/Definitions.h"

namespace tables {

struct SoldierStrengthenInfo {
  int id = 0, soldierType = 0;
  int propType = 0;     // a `DataLanx::Property`; entries with other values are ignored
  bool isRatio = true;  // true: `value` is a ratio in 1/10,000; false: an absolute number
  int value = 0;
};
struct MagicStrengthenInfo {
  int id = 0, magicType = 0, magicLevel = 0;
};

struct TechInfoDetail {  // one level of research; its values include those of the lower levels
  int type = 0, level = 0;
  std::string description;
  int gold_required = 0, diamond_required = 0;
  int playerMaxHpStrengthen = 0;  // bonus on the hit points of the player's base
  std::vector<SoldierStrengthenInfo> soldierStrengthenInfos;
  std::vector<MagicStrengthenInfo> magicStrengthenInfos;
  std::vector<int> open_soldiers;
};

class XMLTechLineData : public base::Object {
 public:
  static constexpr const char* kFile = "TechXml/techLine_{}.xml";

  int type = 0, maxLevel = 0;
  std::string name, baseDescription;
  std::map<int, TechInfoDetail> infos;  // by level; some levels can be missing

  int id() const { return type; }
  int priceAfter(int level) const;  // price of the next level, in gold; -1: there is none
  void read(const platform::Xml& root);
};

using DataTechLine = Definitions<XMLTechLineData>;

}  // namespace tables
