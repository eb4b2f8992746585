#pragma once
// The awards of the daily calendar. On each day of signing in, the player gets the next award of the month. There are
// also gifts for signing in on a certain number of days.
#include <map>

#include "rules/tables/Binder.h"

namespace tables {

struct SignInAwardData : Awards {
  int ID = 0;
  int type = 0;           // 0: a daily award, 1: a gift
  int dateCondition = 0;  // number of days on which the player must have signed in this month
};

struct SignInAwardDataManager {
  inline static std::map<int, SignInAwardData> SIGN_IN_EVERY_DAY_AWARD_DICT;  // type 0, by `dateCondition`
  inline static std::vector<SignInAwardData> SIGN_IN_GET_AWARD_DICT;          // type 1, in the order of the rows
  inline static bool isLoaded = false;

  static ColumnNames columns();
  static void readSignInAwardsData(const Rows& rows);
  static void recycle();
};

}  // namespace tables
