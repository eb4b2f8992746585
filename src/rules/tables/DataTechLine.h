#pragma once
// Lines of research, of the player and of the computer: what each level costs and what it gives.
#include <map>

#include "rules/tables/Definitions.h"

namespace tables {

struct SoldierStrengthenInfo {
  int id = 0, soldierType = 0;
  int propType = 0;     // `DataLanx::Property`; 5 is speed
  bool isRatio = true;  // parts of 10,000
  int value = 0;
};
struct MagicStrengthenInfo {
  int id = 0, magicType = 0, magicLevel = 0;
};

struct TechInfoDetail {  // all that a level gives, not what it adds to the one below
  int type = 0, level = 0;
  std::string description;
  int gold_required = 0, diamond_required = 0;
  int playerMaxHpStrengthen = 0;  // of the player's base
  std::vector<SoldierStrengthenInfo> soldierStrengthenInfos;
  std::vector<MagicStrengthenInfo> magicStrengthenInfos;
  std::vector<int> open_soldiers;
};

class XMLTechLineData : public base::Object {
 public:
  static constexpr const char* kFile = "TechXml/techLine_{}.xml";

  int type = 0, maxLevel = 0;
  std::string name, baseDescription;
  std::map<int, TechInfoDetail> infos;  // by level; there may be gaps

  int id() const { return type; }
  int priceAfter(int level) const;  // of the next level, in gold; below 0 when there is none
  void read(const platform::Xml& root);
};

using DataTechLine = Definitions<XMLTechLineData>;

}  // namespace tables
