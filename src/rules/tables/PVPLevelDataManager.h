#pragma once
// The table of ranks in versus play.
#include "rules/tables/Binder.h"
#include "rules/tables/LevelUp.h"

namespace tables {

struct PVPLevelData : Awards {  // `awardsGifts` and `awardsItems` are not given to the player
  int level = 0, icon = 0;
  std::string name, description, descriptionAwards;
  int needExperience = 0;  // total score that the rank requires
};

struct PVPLevelDataManager {
  inline static std::map<int, PVPLevelData> PVP_STAGE_LEVEL_DATA_DICT;

  static ColumnNames columns();
  static void readLevelData(const Rows& rows);  // keeps the ranks that aren't in `rows`
  static LevelUp calculatePlayerPVPLevel(int level, int scoreTotal) {
    return levelUp(PVP_STAGE_LEVEL_DATA_DICT, level, scoreTotal);
  }
  static void recycle() { PVP_STAGE_LEVEL_DATA_DICT.clear(); }
};

}  // namespace tables
