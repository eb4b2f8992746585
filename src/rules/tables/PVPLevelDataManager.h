#pragma once
// The ranks of versus play.
#include "rules/tables/Binder.h"
#include "rules/tables/LevelUp.h"

namespace tables {

struct PVPLevelData : Awards {  // gifts and items are only told of
  int level = 0, icon = 0;
  std::string name, description, descriptionAwards;
  int needExperience = 0;  // total score
};

struct PVPLevelDataManager {
  inline static std::map<int, PVPLevelData> PVP_STAGE_LEVEL_DATA_DICT;

  static void readLevelData(const Rows& rows);  // adds to what is there
  static LevelUp calculatePlayerPVPLevel(int level, int scoreTotal) {
    return levelUp(PVP_STAGE_LEVEL_DATA_DICT, level, scoreTotal);
  }
  static void recycle() { PVP_STAGE_LEVEL_DATA_DICT.clear(); }
};

}  // namespace tables
