#pragma once
// The research that counts in one battle: the player's levels and the computer's, and what they add to each kind of
// unit. Whoever needs a level during a battle asks here, not the profile.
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
  using Levels = std::map<int, int>;  // by line; a line that is missing isn't researched

  // Reads every line, of the computer too, then gives what the player has researched. A line that is broken adds
  // nothing.
  static void load(const base::Life& life, std::function<void(base::Ref<TechManager>)> done);
  explicit TechManager(Levels own = {}, std::vector<tables::EnemyTechInfo> enemies = {});

  // A copy for one battle, which can add the computer's research to it.
  base::Ref<TechManager> copy() const { return base::make<TechManager>(own_, enemies_); }

  int getTechLevel(int tech) const;                          // the player's; -1: none
  const SoldierStrengthenGain* gain(int soldierType) const;  // none: nothing to add
  int playerMaxHpStrengthen() const { return playerMaxHpStrengthen_; }
  // Sets the computer's research, in place of any set before.
  void sceneAddEnemyTech(std::vector<tables::EnemyTechInfo> enemies);

 private:
  void statisTechs();
  void add(int tech, int level);

  Levels own_;
  std::vector<tables::EnemyTechInfo> enemies_;
  std::map<int, SoldierStrengthenGain> gains_;
  int playerMaxHpStrengthen_ = 0;
};

}  // namespace research
