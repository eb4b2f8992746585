#pragma once
// Sends enemies onto the lane. Waves list each enemy with its time; floods send a random one at regular intervals.
#include <vector>

#include "base/Random.h"
#include "rules/tables/DataLanxScene.h"

namespace lane {

class LanxManager;

// Picks a random entry by weight, or the last one if all weights are 0.
const tables::EnemyRandomType& drawEnemy(const std::vector<tables::EnemyRandomType>& types, base::Random& random);

struct BossSchedule : tables::EnemySchedule {
  int warningTime = 0, warningType = 0;
  bool hasWarned = false;
};

class EnemySchedulesManager {
 public:
  explicit EnemySchedulesManager(LanxManager& lane) : lane_(lane) {}
  void initEnemySchedules(const tables::XmlLanxSceneData& scene);  // replaces all earlier schedules
  // Sends the enemies that are due; called in each tick.
  void intervalCheckEnemySchedule();

  bool enemySchedulesPaused = false;
  // The boss, until it appears. `enemySchedulesPaused` doesn't stop it. No level has one today.
  std::optional<BossSchedule> boss;
  // If this list isn't empty, floods pick from it instead of the level's own types.
  std::vector<tables::EnemyRandomType> randomEnemyTypes;

 private:
  struct Flood {
    const tables::EnemyRandomSchedule* schedule;
    int timesDone = 0;
  };
  void updateFlood(Flood& flood);
  void checkBoss();

  LanxManager& lane_;
  base::Ref<const tables::XmlLanxSceneData> scene_;    // owns the schedules to which `floods_` points
  std::vector<tables::EnemySchedule> enemySchedules_;  // the enemies of all waves
  std::size_t next_ = 0;
  std::vector<Flood> floods_;
};

}  // namespace lane
