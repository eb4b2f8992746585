#pragma once
// The table of challenge levels, which players reach with experience. A higher level gives bonuses in challenge runs.
#include "rules/tables/Binder.h"
#include "rules/tables/LevelUp.h"

namespace tables {

struct ChallengeLevelData : Awards {  // `awardsGifts` and `awardsItems` are not given to the player
  int level = 0, icon = 0;
  std::string name, description, descriptionAwards;
  int needExperience = 0;
  double scoreGainRatio = 0;  // 0.2 means 20 % more points
  int timeGain = 0;           // additional seconds in a run
  double soldierStrengthenRatio = 0;
  int expLevelBonus = 0;  // experience for a run at this level
};

struct ChallengeLevelDataManager {
  inline static std::map<int, ChallengeLevelData> CHALLENGE_LEVEL_DATA_DICT;

  static const ChallengeLevelData* getLevelData(int level) { return entryOf(CHALLENGE_LEVEL_DATA_DICT, level); }
  static ColumnNames columns();
  static void readLevelData(const Rows& rows);  // keeps the levels that aren't in `rows`
  static LevelUp calculatePlayerChallengeLevel(int level, int experience) {
    return levelUp(CHALLENGE_LEVEL_DATA_DICT, level, experience);
  }
  static void recycle() { CHALLENGE_LEVEL_DATA_DICT.clear(); }
};

}  // namespace tables
