/*
 * Turns a level's schedules into arrivals on the lane. `initEnemySchedules` flattens the waves
 * into one list and gives each flood that has types a counter. `intervalCheckEnemySchedule`
 * compares them with `totalMissionTime`: first the boss, then the floods, then the waves. `next_`
 * and `timesDone` record what has been sent.
 */
#include "rules/lane/EnemySchedulesManager.h"

#include "engine/core/MathUtil.h"
#include "rules/lane/UnitProduceManager.h"

namespace lane {

using core::MathUtil::getRandomIntByRange;

const tables::EnemyRandomType& drawEnemy(const std::vector<tables::EnemyRandomType>& types, base::Random& random) {
  int drawn = core::MathUtil::RandomRelativeRatio(types, &tables::EnemyRandomType::ratio, random);
  return drawn < 0 ? types.back() : types[std::size_t(drawn)];
}

void EnemySchedulesManager::initEnemySchedules(const tables::XmlLanxSceneData& scene) {
  scene_ = &scene;
  enemySchedules_.clear();
  floods_.clear();
  next_ = 0;
  for (const auto& wave : scene.waveArr)
    for (tables::EnemySchedule entry : wave->enemySchedules) {
      // Entry times count from the start of their wave: 500 in a wave at 20000 becomes 20500.
      entry.appearTime = base::truncate(wave->AppearTime + entry.appearTime);
      enemySchedules_.push_back(entry);
    }
  // Floods without types are left out, because `drawEnemy` needs at least one entry.
  for (const auto& schedule : scene.randomTimeArr)
    if (!schedule.types.empty()) floods_.push_back({&schedule});
}

void EnemySchedulesManager::intervalCheckEnemySchedule() {
  checkBoss();
  if (enemySchedulesPaused) return;
  int now = lane_.totalMissionTime;
  for (std::size_t i = floods_.size(); i-- > 0;) updateFlood(floods_[i]);
  // Entries go out in list order, so one that is due still waits for those before it.
  while (next_ < enemySchedules_.size() && enemySchedules_[next_].appearTime <= now) {
    const tables::EnemySchedule& entry = enemySchedules_[next_++];
    lane_.summonEnemySoldier(
        entry.UnitData->ID, {
                                .appearType = entry.appearType,
                                .deadNotifyType = entry.deadType,
                                .specialFlag = entry.specialFlag,
                                .column = entry.appearCol,
                                .appliesSpeedTwice = true,
                            });
  }
}

void EnemySchedulesManager::checkBoss() {
  if (!boss) return;
  int now = lane_.totalMissionTime;
  if (boss->warningTime <= now) boss->hasWarned = true;
  if (boss->appearTime > now) return;
  // Empties `boss` before the unit is created, so that it appears only once.
  BossSchedule due = *std::exchange(boss, std::nullopt);
  UnitProduceManager(lane_).createModelBoss(due.type, due.appearCol);
}

// Sends at most one enemy per tick. After a long tick, the next ticks catch up.
void EnemySchedulesManager::updateFlood(Flood& flood) {
  const tables::EnemyRandomSchedule& schedule = *flood.schedule;
  int now = lane_.totalMissionTime;
  // With `upperTime` 1000 and `interval` 500, enemies come in the first ticks after 1000, 1500,
  // 2000 and so on, up to `lowerTime`.
  if (now > schedule.lowerTime || now - schedule.upperTime <= flood.timesDone * schedule.interval) return;
  ++flood.timesDone;
  base::Random& random = lane_.arena.random;
  int type = drawEnemy(randomEnemyTypes.empty() ? schedule.types : randomEnemyTypes, random).type,
      column = getRandomIntByRange(schedule.upperCol, schedule.lowerCol + 1, random);
  int flag = schedule.flagFloor < 0 ? -1 : getRandomIntByRange(schedule.flagUpper, schedule.flagFloor + 1, random);
  lane_.summonEnemySoldier(type, {.appearType = schedule.appearType, .specialFlag = flag, .column = column});
}

}  // namespace lane
