#pragma once
// Sends the computer's soldiers: waves, a list by time, and floods, which draw a kind of unit again and again.
#include <vector>

#include "base/Random.h"
#include "rules/tables/DataLanxScene.h"

namespace lane {

class LanxManager;

// Draws one of the entries by weight, or the last one when all weigh nothing.
const tables::EnemyRandomType& drawEnemy(const std::vector<tables::EnemyRandomType>& types, base::Random& random);

struct BossSchedule : tables::EnemySchedule {
  int warningTime = 0, warningType = 0;
  bool hasWarned = false;
};

class EnemySchedulesManager {
 public:
  explicit EnemySchedulesManager(LanxManager& lane) : lane_(lane) {}
  void initEnemySchedules(const tables::XmlLanxSceneData& scene);  // in place of those before
  void intervalCheckEnemySchedule();                               // once a tick

  bool enemySchedulesPaused = false;
  std::optional<BossSchedule> boss;  // until it has come; also when the others are paused. No level has one today
  std::vector<tables::EnemyRandomType> randomEnemyTypes;  // once there are any, in place of what the floods draw from

 private:
  struct Flood {
    const tables::EnemyRandomSchedule* schedule;
    int timesDone = 0;
  };
  void flood(Flood& flood);
  void checkBoss();

  LanxManager& lane_;
  base::Ref<const tables::XmlLanxSceneData> scene_;    // kept because the floods refer to its lists
  std::vector<tables::EnemySchedule> enemySchedules_;  // by time
  std::size_t next_ = 0;
  std::vector<Flood> floods_;
};

}  // namespace lane
