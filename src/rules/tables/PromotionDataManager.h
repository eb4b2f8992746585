#pragma once
// Offers for a limited time. Times are whole seconds of the game service's clock.
#include <map>

#include "rules/tables/Binder.h"

namespace tables {

struct PromotionData : Awards {
  int ID = -1, type = -1, icon = -1;  // the type as `profile::ActivityConst` names it
  std::string name, description;
  int oldPrice = 0;                                    // or the diamonds to be bought or spent
  int currentPrice = 0;                                // diamonds
  std::int64_t awardsStartTime = 0, awardEndTime = 0;  // both belong to it
  int mutualExclusionType = -1;                        // only one award of such a group can be taken
  int limitCount = 0;                                  // for each player; 0: no limit

  bool isOpen(std::int64_t now) const { return awardsStartTime <= now && now <= awardEndTime; }
  bool isValid(std::int64_t now) const;  // an activity, and open
};

struct PromotionDataManager {
  inline static std::map<int, PromotionData> PROMOTION_DATA_DICT;

  static void readPromotionData(const Rows& rows);  // adds to what is there
  static std::map<int, PromotionData> getPromotionActivityDatas(std::int64_t now);
  static const PromotionData* getSpecifiedIDActivityData(int activityID, std::int64_t now);
  // For a player who has had no such award yet.
  static const PromotionData* getFirstRechargeActivityData(std::int64_t now);
  static const PromotionData* getActivityNavigationTopicData();  // whatever the time
  static void recycle() { PROMOTION_DATA_DICT.clear(); }
};

}  // namespace tables
