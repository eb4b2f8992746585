#pragma once
// The tasks of the day.
#include <map>
#include <optional>

#include "rules/tables/Binder.h"

namespace tables {

struct DailyAwardsData : Awards {
  int category = 0;  // 0 versus, 1 challenge
  int ID = 0, icon = 0;
  std::string name, descriptionNeed, descriptionAwards;
  int awardsConditionType = 0;  // 1 and 2 go by the category; anything else is never met
  int extendsParam_1 = 0;       // battles of today
  int extendsParam_2 = 0;       // versus: points of today
  int extendsParam_3 = 0, extendsParam_4 = 0;
  std::string extendsParam_Str;
};

struct DailyAwardsDataManager {
  inline static std::map<int, DailyAwardsData> DAILY_AWARDS_INFOS_DIC;

  static void readDailyAwardsData(const Rows& rows);  // in place of the old table
  // By id; without an argument all.
  static std::vector<DailyAwardsData> getSpecifiedCategoryDailyAwardsData(
      const std::optional<std::vector<int>>& categories = {});
  static void recycle() { DAILY_AWARDS_INFOS_DIC.clear(); }
};

}  // namespace tables
