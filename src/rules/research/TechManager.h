#pragma once
// The research that counts in one battle: the player's levels and the computer's, and what they add to each kind of
// unit. Whoever needs a level during a battle asks here, not the profile.
#include <map>
#include <vector>

#include "base/Object.h"
#include "rules/tables/DataLanxScene.h"
#include "rules/tables/DataLanxUnit.h"

namespace research {

class TechManager : public base::Object {
 public:
  using Levels = std::map<int, int>;  // by line; a line that is missing isn't researched

  // Lines that are not in the cache yet add nothing: load them before the battle.
  explicit TechManager(Levels own = {}, std::vector<tables::EnemyTechInfo> enemies = {});

  int getTechLevel(int tech) const;                                  // the player's; -1: none
  const tables::SoldierStrengthenGain* gain(int soldierType) const;  // none: nothing to add
  int playerMaxHpStrengthen() const { return playerMaxHpStrengthen_; }
  void sceneAddEnemyTech(std::vector<tables::EnemyTechInfo> enemies);  // in place of those before

 private:
  void statisTechs();
  void add(int tech, int level);

  Levels own_;
  std::vector<tables::EnemyTechInfo> enemies_;
  std::map<int, tables::SoldierStrengthenGain> gains_;
  int playerMaxHpStrengthen_ = 0;
};

}  // namespace research
