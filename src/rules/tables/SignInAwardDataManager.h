#pragma once
// What signing in gives: on each day of the month, and for many days of one month.
#include <map>

#include "rules/tables/Binder.h"

namespace tables {

struct SignInAwardData : Awards {
  int ID = 0;
  int type = 0;           // 0 for a day of the month, 1 for a number of days
  int dateCondition = 0;  // that day, or that number
};

struct SignInAwardDataManager {
  inline static std::map<int, SignInAwardData> SIGN_IN_EVERY_DAY_AWARD_DICT;  // by day of the month
  inline static std::vector<SignInAwardData> SIGN_IN_GET_AWARD_DICT;          // in the table's order
  inline static bool isLoaded = false;

  static void readSignInAwardsData(const Rows& rows);
  static void recycle();
};

}  // namespace tables
