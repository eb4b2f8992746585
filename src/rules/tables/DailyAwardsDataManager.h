#pragma once
// The table of daily tasks, with their awards.
#include <map>
#include <optional>

#include "rules/tables/Binder.h"

namespace tables {

struct DailyAwardsData : Awards {
  int category = 0;  // 0 versus, 1 challenge
  int ID = 0, icon = 0;
  std::string name, descriptionNeed, descriptionAwards;
  int awardsConditionType = 0;  // 1 or 2; a task with another value can't be completed
  int extendsParam_1 = 0;       // number of battles that the player needs today
  int extendsParam_2 = 0;       // versus play only: points that the player needs today
  int extendsParam_3 = 0, extendsParam_4 = 0;
  std::string extendsParam_Str;
};

struct DailyAwardsDataManager {
  inline static std::map<int, DailyAwardsData> DAILY_AWARDS_INFOS_DIC;

  static ColumnNames columns();
  static void readDailyAwardsData(const Rows& rows);  // replaces the old table
  // Returns the tasks of these categories, sorted by ID. Without categories, returns all tasks.
  static std::vector<DailyAwardsData> getSpecifiedCategoryDailyAwardsData(
      const std::optional<std::vector<int>>& categories = {});
  static void recycle() { DAILY_AWARDS_INFOS_DIC.clear(); }
};

}  // namespace tables
