#pragma once
// Calculates the level that a player reaches with experience, and the awards for it. A player never loses a level, and
// also gets the awards of levels that were skipped.
#include <algorithm>
#include <map>

#include "base/Numbers.h"
#include "rules/tables/Awards.h"

namespace tables {

struct LevelUp {
  int level = 0;  // the level that the player has afterwards
  bool risen = false;
  Awards awards;  // sum of the gold, diamonds and hearts of all new levels
};

template <class Level>
LevelUp levelUp(const std::map<int, Level>& levels, int currentLevel, int experience) {
  LevelUp result{currentLevel, false, {}};
  for (auto& [number, level] : levels) {
    if (level.needExperience > experience) break;
    if (number <= currentLevel) continue;
    result.level = number;
    result.risen = true;
    for (int Awards::* award : {&Awards::awardsCP, &Awards::awardsElixir, &Awards::awardsEnergy})
      result.awards.*award = base::addSaturating(result.awards.*award, level.*award);
  }
  return result;
}

}  // namespace tables
