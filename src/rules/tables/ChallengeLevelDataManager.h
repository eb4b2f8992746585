#pragma once
// The levels of challenge play, and what they change in its battles.
#include "rules/tables/Binder.h"
#include "rules/tables/LevelUp.h"

namespace tables {

struct ChallengeLevelData : Awards {  // gifts and items are only told of
  int level = 0, icon = 0;
  std::string name, description, descriptionAwards;
  int needExperience = 0;
  double scoreGainRatio = 0;  // 0.2: a fifth more points
  int timeGain = 0;           // s
  double soldierStrengthenRatio = 0;
  int expLevelBonus = 0;  // experience that a battle earns at this level
};

struct ChallengeLevelDataManager {
  inline static std::map<int, ChallengeLevelData> CHALLENGE_LEVEL_DATA_DICT;

  static const ChallengeLevelData* getLevelData(int level);
  static void readLevelData(const Rows& rows);  // adds to what is there
  static LevelUp calculatePlayerChallengeLevel(int level, int experience) {
    return levelUp(CHALLENGE_LEVEL_DATA_DICT, level, experience);
  }
  static void recycle() { CHALLENGE_LEVEL_DATA_DICT.clear(); }
};

}  // namespace tables
