#pragma once
// Ranks that experience earns. A rank never falls; what a skipped one gives is given, too.
#include <algorithm>
#include <map>

#include "base/Numbers.h"
#include "rules/tables/Awards.h"

namespace tables {

struct LevelUp {
  int level = 0;  // now held
  bool risen = false;
  Awards awards;  // gold, diamonds and energy of every new level
};

template <class Level>
LevelUp levelUp(const std::map<int, Level>& levels, int held, int experience) {
  LevelUp result{held, false, {}};
  for (auto& [number, level] : levels) {
    if (level.needExperience > experience) break;
    if (number <= held) continue;
    result.level = number;
    result.risen = true;
    for (int Awards::* award : {&Awards::awardsCP, &Awards::awardsElixir, &Awards::awardsEnergy})
      result.awards.*award = base::addSaturating(result.awards.*award, level.*award);
  }
  return result;
}

}  // namespace tables
