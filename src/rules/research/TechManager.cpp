/*
 * Adds up what the research of the player and of the enemies gives to each type of unit and to the
 * player's health. `load` requests the data of the lines and then builds a manager from the levels
 * in the profile. The sums use only lines that are loaded at that moment, and they are rebuilt as
 * a whole when the enemies' research is replaced.
 */
#include "rules/research/TechManager.h"

#include "base/Join.h"
#include "base/Numbers.h"
#include "rules/profile/Progress.h"
#include "rules/tables/DataTechLine.h"

namespace research {

using tables::DataLanx, tables::DataTechLine;

// First and last ids of the research lines: for soldiers, for the player's health and magics, and two ranges for the
// enemies.
static constexpr std::pair<int, int> kLines[] = {{0, 10}, {10000, 10008}, {20001, 20004}, {21000, 21000}};

static TechManager::Levels playerLevels() {
  TechManager::Levels levels;
  const base::Value infos = profile::Progress::techInfos();
  for (const auto& [tech, level] : infos.fields())
    levels[std::atoi(tech.c_str())] = profile::Progress::getTechLevel(std::atoi(tech.c_str()));
  return levels;
}

void TechManager::load(const base::Life& life, std::function<void(base::Ref<TechManager>)> done) {
  // The levels are read when loading has ended, not when it starts.
  base::Join lines(life, "research", [done] { done(base::make<TechManager>(playerLevels())); });
  for (auto [first, last] : kLines)
    for (int tech = first; tech <= last; ++tech)
      DataTechLine::instance().getSingleData(
          base::Scope::program(), tech,
          [ended = lines.part(std::to_string(tech))](const tables::XMLTechLineData* line) { ended(line); });
  lines.go();
}

TechManager::TechManager(Levels own, std::vector<tables::EnemyTechInfo> enemies)
    : own_(std::move(own)), enemies_(std::move(enemies)) {
  statisTechs();
}

int TechManager::getTechLevel(int tech) const {
  auto level = own_.find(tech);
  return level == own_.end() ? -1 : level->second;
}

// The pointer leads into `gains_`, so don't keep it across `sceneAddEnemyTech`, which clears that
// map.
const SoldierStrengthenGain* TechManager::gain(int soldierType) const {
  auto gain = gains_.find(soldierType);
  return gain == gains_.end() ? nullptr : &gain->second;
}

void TechManager::sceneAddEnemyTech(std::vector<tables::EnemyTechInfo> enemies) {
  enemies_ = std::move(enemies);
  statisTechs();
}

// Starting from zero keeps the player's research from counting twice and removes that of former
// enemies.
void TechManager::statisTechs() {
  gains_.clear();
  playerMaxHpStrengthen_ = 0;
  for (auto [tech, level] : own_) addGains(tech, level);
  for (const auto& enemy : enemies_) addGains(enemy.type, enemy.level);
}

void TechManager::addGains(int tech, int level) {
  auto line = DataTechLine::instance().loaded(tech);
  if (!line) return;
  // Only the entry of this very level counts; those of lower levels aren't added to it.
  auto found = line->infos.find(level);
  if (found == line->infos.end()) return;
  playerMaxHpStrengthen_ = base::addSaturating(playerMaxHpStrengthen_, found->second.playerMaxHpStrengthen);
  for (const auto& info : found->second.soldierStrengthenInfos) {
    // `propType` is an index into the arrays of the gain, so values outside them are skipped.
    if (info.propType < 0 || info.propType >= DataLanx::PropertyCount) continue;
    auto& gain = gains_[info.soldierType];
    gain._soldierType = info.soldierType;
    // Ratios are in ten-thousandths and add up rather than multiply: two of 2500 give 0.5.
    if (info.isRatio)
      gain.ratio[info.propType] += info.value / 10000.;
    else
      gain.absolute[info.propType] = base::addSaturating(gain.absolute[info.propType], info.value);
  }
}

}  // namespace research
