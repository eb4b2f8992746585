#pragma once
// The player's statistics, the medals and awards that were taken, and what was done today. Dates are in seconds of
// `Calendar::getServerTime`, and ranges include both ends.
#include <vector>

#include "rules/profile/Player.h"

namespace profile {

class Statistics {
 public:
  // Totals.
  static int getElixirRechargeStatis() { return total(ELIXIR_RECHARGE); }
  static void addElixirRechargeStatis(int diamonds) { addTotal(ELIXIR_RECHARGE, diamonds); }
  static void addElixirConsumeStatis(int diamonds) { addTotal(ELIXIR_CONSUME, diamonds); }
  static void addCPRechargeStatis(int gold) { addTotal(CP_RECHARGE, gold); }
  static int getGamePlayedCount() { return total(PLAYED_COUNT); }
  static void addGamePlayedCount() {
    Player::MinorChange change;
    addTotal(PLAYED_COUNT, 1);
  }
  static int getHighestCombos() { return total(HIGHEST_COMBOS); }
  static void setHighestCombos(int combos);

  // Not called by the game today.
  static int getElixirConsumeStatis() { return total(ELIXIR_CONSUME); }
  static int getCPRechargeStatis() { return total(CP_RECHARGE); }
  static int getDailyAwardsGetStatis(int award) { return count(DAILY_AWARDS, award); }
  static base::Value statisInfos();

  // Counts by id.
  static int getItemPurchasedStatis(int item) { return count(ITEM_PURCHASE, item); }
  static void addItemPurchasedStatis(int item, int count = 1) { addCounts(ITEM_PURCHASE, {{item, count}}); }
  static int getItemUsedStatis(int item) { return count(ITEM_USED, item); }
  static void addItemUsedStatis(int item, int count = 1) { addCounts(ITEM_USED, {{item, count}}); }
  static void addDailyAwardsGetStatis(int award, int count = 1) { addCounts(DAILY_AWARDS, {{award, count}}); }
  using Counts = std::map<int, int>;  // the key is the id of what is counted
  static void statisCellsCancelAfterBattle(const Counts& cells) { addCounts(CELLS_CANCEL, cells); }
  static void statisCellsGenerationAfterBattle(const Counts& cells) { addCounts(CELLS_GENERATION, cells); }
  static int getCellsCancelTotalCount() { return sum(CELLS_CANCEL); }
  static int getCellsGenerationTotalCount() { return sum(CELLS_GENERATION); }

  // Diamonds by date.
  static void addElixirRechargeDateStatis(int diamonds);
  static void addElixirConsumeDateStatis(int diamonds, int reason);  // `reason`: `StatisConst::Reason`
  static int getElixirRechargeDateRangeStatis(std::int64_t lower, std::int64_t upper);
  static int getElixirConsumeDateRangeStatis(std::int64_t lower, std::int64_t upper);
  static int getElixirRechargeTotalTimes() { return int(field(ELIXIR_RECHARGE_DATE).size()); }

  // Awards taken from promotions. `Awards` maps the time, in seconds, to the promotion's id.
  using Awards = std::map<std::int64_t, int>;
  static void addFirstRechargeDateStatis(int promotion) { addDated(FIRST_RECHARGE_AWARDS_DATE, promotion); }
  static void addRechargeActivityRewardsDateStatis(int promotion) { addDated(RECHARGE_AWARDS_DATE, promotion); }
  static void addConsumeActivityRewardsDateStatis(int promotion) { addDated(CONSUME_AWARDS_DATE, promotion); }
  static void addPromotionActivityRewardsDateStatis(int promotion) { addDated(PROMOTION_AWARDS_DATE, promotion); }
  static Awards getRechargeActivityRewardsDateRangeStatis(std::int64_t lower, std::int64_t upper) {
    return awards(RECHARGE_AWARDS_DATE, lower, upper);
  }
  static Awards getConsumeActivityRewardsDateRangeStatis(std::int64_t lower, std::int64_t upper) {
    return awards(CONSUME_AWARDS_DATE, lower, upper);
  }
  static Awards getPromotionActivityRewardsDateRangeStatis(std::int64_t lower, std::int64_t upper) {
    return awards(PROMOTION_AWARDS_DATE, lower, upper);
  }
  static int getFirstRechargeCountsStatis() { return int(field(FIRST_RECHARGE_AWARDS_DATE).size()); }
  static int getSpecifiedPromotionActivityRewardsIDCountStatis(int promotion, std::int64_t lower, std::int64_t upper);

  // Medals. A `key` is type x 10000 + level.
  static bool isAchievementCompleted(int key);
  static bool isAchievementAwardGotten(int key);
  static void addAchievementInfo(int key, bool awardTaken);

  static bool hasFriendInvited(int friendId);
  static int getFriendsInviteTotalCount() { return int(field(INVITE_FRIENDS).size()); }
  static void addInvitedFriend(int friendId);
  static bool getIsDifficultySelectorBought() { return field(DIFFICULTY_SELECTOR_BOUGHT).boolean(); }
  static void setIsDifficultySelectorBought(bool bought);
  static bool getPlayerDebugPrivilege() { return field(DEBUG_PRIVILEGE).boolean(); }
  static bool getSignInAwardGetStatis(int year, int month, int index);
  static void setSignInAwardGetStatis(int year, int month, int index);

  // Claims are notes about awards that the game service gives only once, such as "mail 7 55". See `rewards::Claims`.
  // Call `noteClaim` within a deal, which fails if the claim was noted before.
  static void noteClaim(const std::string& claim);
  static bool isClaimed(const std::string& claim) { return field(CLAIMS).has(claim); }
  // The ids of all claims of this kind. For "mail 7 55", the kind is "mail 7" and the id is "55".
  static std::vector<std::string> claims(const std::string& kind);
  static void dropClaim(const std::string& claim);

  // Today.
  static bool isSpecifiedDailyAwardGained(int award);
  static void setSpecifiedDailyAwardGained(int award);
  static bool isNoticeHidden(int message);  // the player doesn't want to see it again today
  static void hideNotice(int message);
  static void showHiddenNotices();  // those that were hidden on an earlier day; called when the profile is opened
  static bool isTodayAwardTaken(const std::string& friendId);  // each friend gives one gift a day
  static void setTodayAwardTaken(const std::string& friendId);
  static constexpr int SOCIAL_PLATFORM_SHARE_COUNT_MAX = 3;  // rewarded posts per day and network
  static bool isTodayShareable(Network network);
  static void addTodayShareInfo(Network network);

 private:
  enum Field {  // the numbers are the keys in the record
    ELIXIR_RECHARGE = 0,
    CELLS_CANCEL = 1,
    CELLS_GENERATION = 2,
    HIGHEST_COMBOS = 3,
    INVITE_FRIENDS = 4,
    ITEM_PURCHASE = 5,
    DIFFICULTY_SELECTOR_BOUGHT = 6,
    DAILY_AWARDS_RECORDS = 7,
    ITEM_USED = 8,
    CP_RECHARGE = 9,
    DAILY_AWARDS = 10,
    SIGN_IN_GET_AWARDS_INFO = 11,
    ELIXIR_CONSUME = 12,
    PLAYED_COUNT = 13,
    ELIXIR_RECHARGE_DATE = 14,
    ELIXIR_CONSUME_DATE = 15,
    FIRST_RECHARGE_AWARDS_DATE = 16,
    RECHARGE_AWARDS_DATE = 17,
    CONSUME_AWARDS_DATE = 18,
    PROMOTION_AWARDS_DATE = 19,
    PUSH_NOTIFICATION_DATA = 20,
    DAILY_AWARDS_DAY = 21,  // the day of `DAILY_AWARDS_RECORDS`
    CLAIMS = 22,
    DAILY_AWARDS_OTHER_DAYS = 23,  // the daily awards taken on other days, by day
    DEBUG_PRIVILEGE = 999,
  };
  static base::Value field(Field field);
  static void set(Field field, base::Value value);
  static void changeWithin(Field field, const std::function<void(base::Value& entries)>& alter);
  static int total(Field name) { return toInt(field(name)); }
  static void addTotal(Field field, int value);
  static int count(Field name, int id) { return toInt(field(name)[std::to_string(id)]); }
  static void addCounts(Field field, const Counts& counts);
  static int sum(Field field);
  static void addDated(Field dates, base::Value value);
  static Awards awards(Field dates, std::int64_t lower, std::int64_t upper);
};

}  // namespace profile
