#pragma once
// The heroes: soldiers with their own stats and their own magic, which the player places on the lane.
#include <functional>
#include <vector>

#include "base/Scope.h"

namespace tables {

struct HeroDataLanx {
  int id = 0;  // also the ID of the hero's unit on the lane
  int level = 0, modelType = 0, magicID = 0;
  int magicCoolTime = 0;                                                   // in ms
  double maxHp = 0, atkPhys = 0, defPhys = 0, atkMagic = 0, defMagic = 0;  // added to those of `modelType`

  // The hero's state in the current battle, with times in ms of battle time.
  int magicCoolingStartTime = 0, magicCoolingEndTime = 0;
};

struct HeroTable {
  // Loads all heroes. The list is empty if the file can't be read.
  static void load(const base::Life& life, std::function<void(std::vector<HeroDataLanx>)> done);
};

}  // namespace tables
