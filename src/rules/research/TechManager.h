#pragma once
// The research that applies in one battle: the levels of the player and of the enemies, and what they add to each type
// of unit. During a battle, get research levels from here, not from the profile.
#include <functional>
#include <map>
#include <vector>

#include "base/Scope.h"
#include "rules/tables/DataLanxScene.h"
#include "rules/tables/DataLanxUnit.h"

namespace research {

// What research adds to the units of one type, by `DataLanx::Property`.
struct SoldierStrengthenGain {
  int _soldierType = -1;
  int absolute[tables::DataLanx::PropertyCount] = {};
  double ratio[tables::DataLanx::PropertyCount] = {};
};

class TechManager : public base::Object {
 public:
  using Levels = std::map<int, int>;  // by research line; missing lines aren't researched

  // Loads the data of all research lines, including those of the enemies. Then calls `done` with the player's research.
  // Lines that can't be read have no effect.
  static void load(const base::Life& life, std::function<void(base::Ref<TechManager>)> done);
  explicit TechManager(Levels own = {}, std::vector<tables::EnemyTechInfo> enemies = {});

  // A copy for one battle, to which the enemies' research can be added.
  base::Ref<TechManager> copy() const { return base::make<TechManager>(own_, enemies_); }

  int getTechLevel(int tech) const;                          // the player's level; -1: not researched
  const SoldierStrengthenGain* gain(int soldierType) const;  // null: research adds nothing
  int playerMaxHpStrengthen() const { return playerMaxHpStrengthen_; }
  // Replaces the enemies' research.
  void sceneAddEnemyTech(std::vector<tables::EnemyTechInfo> enemies);

 private:
  void statisTechs();
  void addGains(int tech, int level);

  Levels own_;
  std::vector<tables::EnemyTechInfo> enemies_;
  std::map<int, SoldierStrengthenGain> gains_;
  int playerMaxHpStrengthen_ = 0;
};

}  // namespace research
