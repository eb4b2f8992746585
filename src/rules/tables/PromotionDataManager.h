#pragma once
// The table of offers, each of which is open for a limited time. Times are in seconds since the epoch, by the clock of
// the game service.
#include <map>

#include "rules/tables/Binder.h"

namespace tables {

struct PromotionData : Awards {
  int ID = -1, type = -1, icon = -1;  // for `type`, see `profile::ActivityConst`
  std::string name, description;
  int oldPrice = 0;      // price without the discount, or how many diamonds the player must buy or spend
  int currentPrice = 0;  // in diamonds
  std::int64_t awardsStartTime = 0, awardEndTime = 0;
  int mutualExclusionType = -1;  // group of awards of one type, of which players can take only one; ignored for goods
  int limitCount = 0;            // how often each player can buy it; 0: no limit

  bool isOpen(std::int64_t now) const { return awardsStartTime <= now && now <= awardEndTime; }
  bool isValid(std::int64_t now) const;  // it is open, and belongs on the page of offers
};

struct PromotionDataManager {
  inline static std::map<int, PromotionData> PROMOTION_DATA_DICT;

  static ColumnNames columns();
  static void readPromotionData(const Rows& rows);  // keeps the offers that aren't in `rows`
  static std::map<int, PromotionData> getPromotionActivityDatas(std::int64_t now);
  static const PromotionData* getSpecifiedIDActivityData(int activityID, std::int64_t now);
  // The award for buying diamonds for the first time, even if the player has already received it.
  static const PromotionData* getFirstRechargeActivityData(std::int64_t now);
  static const PromotionData* getActivityNavigationTopicData();  // the row with the slogan for all offers
  static void recycle() { PROMOTION_DATA_DICT.clear(); }
};

}  // namespace tables
