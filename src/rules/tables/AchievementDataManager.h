#pragma once
// The table of achievements, which the game calls medals. Each type has one or more levels.
#include <map>

#include "rules/tables/Binder.h"

namespace tables {

struct AchievementData {
  int category = 0;  // the page of medals only shows category 0
  int type = 0, level = 0, iconType = 0;
  std::string name, description;
  int awardsGifts = 0;
  int achieveConditionType = 0;
  int extendsParam_1 = 0, extendsParam_2 = 0, extendsParam_3 = 0, extendsParam_4 = 0;
  std::string extendsParam_Str;
  std::string kongregateStatis, mochimediaAchievementID;  // IDs of the achievement on external game portals
};

struct AchievementDataSet {
  int category = 0, type = 0, achieveConditionType = 0;  // from the last row of this type
  std::vector<AchievementData> achievementDatas;         // by level

  int levelCount() const { return int(achievementDatas.size()); }
  bool isDataLevelRepeated(int level) const;
};

struct AchievementDataManager {
  inline static std::map<int, AchievementDataSet> GAME_ACHIEVEMENT_INFOS_DETAILS_DIC;

  static ColumnNames columns();
  static void transformExcelInfosToUsableDatas(const Rows& rows);                     // replaces the old table
  static std::vector<AchievementDataSet> getAchievementDataByCategory(int category);  // sorted by type
  static void recycle() { GAME_ACHIEVEMENT_INFOS_DETAILS_DIC.clear(); }
};

}  // namespace tables
