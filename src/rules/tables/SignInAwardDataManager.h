#pragma once
// The awards of the daily calendar: one for each day of the month on which the player signs in, and others for signing
// in on many days of a month.
#include <map>

#include "rules/tables/Binder.h"

namespace tables {

struct SignInAwardData : Awards {
  int ID = 0;
  int type = 0;           // 0: for a certain day of the month, 1: for a number of days
  int dateCondition = 0;  // that day, or that number
};

struct SignInAwardDataManager {
  inline static std::map<int, SignInAwardData> SIGN_IN_EVERY_DAY_AWARD_DICT;  // type 0, by day of the month
  inline static std::vector<SignInAwardData> SIGN_IN_GET_AWARD_DICT;          // type 1, in the order of the rows
  inline static bool isLoaded = false;

  static void readSignInAwardsData(const Rows& rows);
  static void recycle();
};

}  // namespace tables
