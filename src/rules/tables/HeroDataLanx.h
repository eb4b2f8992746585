#pragma once
// Heroes: soldiers with stats and a magic of their own, whom the player puts on the lane himself.
#include <functional>
#include <optional>
#include <vector>

#include "base/Scope.h"

namespace tables {

struct HeroDataLanx {
  int id = 0;  // also of his unit on the lane
  int level = 0, modelType = 0, magicID = 0;
  int magicCoolTime = 0;                                                   // ms
  double maxHp = 0, atkPhys = 0, defPhys = 0, atkMagic = 0, defMagic = 0;  // on top of those of his kind

  // In one battle, on its clock:
  int magicCoolingStartTime = 0, magicCoolingEndTime = 0;
  std::optional<double> hp;  // what he had when he left the lane; 0: he has fallen
  bool hasFallen() const { return hp == 0; }
};

struct HeroTable {
  // All heroes there are; none when they can't be read.
  static void load(const base::Life& life, std::function<void(std::vector<HeroDataLanx>)> done);
};

}  // namespace tables
