#pragma once
// The computer's timed list of units for one battle.
#include "rules/tables/DataLanxUnit.h"

namespace tables {

struct EnemySchedule {
  int id = 0, type = 0;
  int appearTime = 0;  // ms after the wave's own time; the battle releases entries in their order
  int appearRow = 0, appearCol = 0;
  int appearType = 0;  // 0 walks in, 1 drops, 2 bursts in
  int sourceID = 0, level = 0, deadType = 0;
  int specialFlag = 0;                  // -1: none
  base::Ref<XmlLanxUnitData> UnitData;  // what appears
};

class XmlLanxWaveData : public base::Object {
 public:
  static constexpr const char* kFile = "LanxWaveXml/Wave_{}.xml";

  int ID = 0;
  std::string Name;
  int TipsType = -1;
  double AppearTime = 0;  // ms; the scene says it
  std::vector<EnemySchedule> enemySchedules;

  int id() const { return ID; }
  void read(const platform::Xml& root);
  // Fetches the kinds of units; an entry without one is left out.
  void resolve(std::function<void(bool whole)> done);
};

}  // namespace tables
