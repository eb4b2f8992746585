#pragma once
// Sends the computer's soldiers: waves, a list by time, and floods, which draw a kind of unit again and again.
#include <vector>

#include "rules/tables/DataLanxScene.h"

namespace lane {

class LanxManager;

class EnemySchedulesManager {
 public:
  explicit EnemySchedulesManager(LanxManager& lane) : lane_(lane) {}
  void initEnemySchedules();          // as the level has them
  void intervalCheckEnemySchedule();  // once a tick

  bool enemySchedulesPaused = false;
  std::vector<tables::EnemyRandomType> randomEnemyTypes;  // once there are any, in place of what the floods draw from

 private:
  struct Flood {
    const tables::EnemyRandomScheduel* schedule;
    int alreadyTokenTimes = 0;
  };
  void release(Flood& flood);
  void release(const tables::EnemyScheduel& entry);

  LanxManager& lane_;
  std::vector<tables::EnemyScheduel> enemyScheduels_;  // by time, the last first
  std::vector<Flood> floods_;
};

}  // namespace lane
