#pragma once
// Definitions of waves. A wave is a list of enemies that come at given times.
#include "rules/tables/DataLanxUnit.h"

namespace tables {

struct EnemySchedule {
  int id = 0, type = 0;
  int appearTime = 0;  // in ms after the `AppearTime` of the wave
  int appearRow = 0, appearCol = 0;
  int appearType = 0;  // as in `lane::Arrival::Type`
  int sourceID = 0, level = 0, deadType = 0;
  int specialFlag = 0;                  // same values as `flag` in `arena::Summons`
  base::Ref<XmlLanxUnitData> UnitData;  // definition of the unit `sourceID`
};

class XmlLanxWaveData : public base::Object {
 public:
  static constexpr const char* kFile = "LanxWaveXml/Wave_{}.xml";

  int ID = 0;
  std::string Name;
  int TipsType = -1;
  double AppearTime = 0;  // in ms of battle time; set by the level
  std::vector<EnemySchedule> enemySchedules;

  int id() const { return ID; }
  void read(const platform::Xml& root);
  // Loads the definitions of the units, and removes entries whose unit can't be loaded.
  void resolve(std::function<void(bool isComplete)> done);
};

}  // namespace tables
