#include "rules/research/TechManager.h"

#include "base/Numbers.h"
#include "rules/tables/DataTechLine.h"

namespace research {

using tables::DataLanx;

TechManager::TechManager(Levels own, std::vector<tables::EnemyTechInfo> enemies)
    : own_(std::move(own)), enemies_(std::move(enemies)) {
  statisTechs();
}

int TechManager::getTechLevel(int tech) const {
  auto level = own_.find(tech);
  return level == own_.end() ? -1 : level->second;
}

const tables::SoldierStrengthenGain* TechManager::gain(int soldierType) const {
  auto gain = gains_.find(soldierType);
  return gain == gains_.end() ? nullptr : &gain->second;
}

void TechManager::sceneAddEnemyTech(std::vector<tables::EnemyTechInfo> enemies) {
  enemies_ = std::move(enemies);
  statisTechs();
}

void TechManager::statisTechs() {
  gains_.clear();
  playerMaxHpStrengthen_ = 0;
  for (auto [tech, level] : own_) add(tech, level);
  for (const auto& enemy : enemies_) add(enemy.type, enemy.level);
}

void TechManager::add(int tech, int level) {
  if (!tables::DataTechLine::instance().hasKey(std::uint32_t(tech))) return;
  tables::DataTechLine::instance().getSingleData(
      base::Scope::program(), tech, [&](const tables::XMLTechLineData* line) {
        auto found = line->infos.find(level);
        if (found == line->infos.end()) return;
        playerMaxHpStrengthen_ = base::addSaturating(playerMaxHpStrengthen_, found->second.playerMaxHpStrengthen);
        for (const auto& info : found->second.soldierStrengthenInfos) {
          if (info.propType < 0 || info.propType >= DataLanx::PropertyCount) continue;
          auto& gain = gains_[info.soldierType];
          gain._soldierType = info.soldierType;
          if (info.isRatio)
            gain.ratio[info.propType] += info.value / 10000.;
          else
            gain.absolute[info.propType] = base::addSaturating(gain.absolute[info.propType], info.value);
        }
      });
}

}  // namespace research
