/*
 * Sorts the rows of awards into two containers by type: daily awards go into a map by day, gifts
 * into a list. Reading empties both first, and sets `isLoaded` only after the last row is stored.
 */
#include "rules/tables/SignInAwardDataManager.h"

namespace tables {
namespace {

constexpr Column<SignInAwardData> kColumns[] = {
    {"ID", &SignInAwardData::ID},
    {"type", &SignInAwardData::type},
    {"day", &SignInAwardData::dateCondition},
    {"CP", &SignInAwardData::awardsCP},
    {"elixir", &SignInAwardData::awardsElixir},
    {"energy", &SignInAwardData::awardsEnergy},
    {"gifts", &SignInAwardData::awardsGifts},
    {"items", &SignInAwardData::awardsItems},
};

}  // namespace

ColumnNames SignInAwardDataManager::columns() { return namesOf(kColumns); }

void SignInAwardDataManager::readSignInAwardsData(const Rows& rows) {
  recycle();
  for (SignInAwardData& award : readRows(rows, kColumns, std::size(kColumns), "sign-in awards")) {
    // If two daily awards have the same day, the later row wins. Rows of a type other than 0 and 1
    // are dropped.
    if (award.type == 0)
      SIGN_IN_EVERY_DAY_AWARD_DICT[award.dateCondition] = std::move(award);
    else if (award.type == 1)
      SIGN_IN_GET_AWARD_DICT.push_back(std::move(award));
  }
  isLoaded = true;
}

void SignInAwardDataManager::recycle() {
  SIGN_IN_EVERY_DAY_AWARD_DICT.clear();
  SIGN_IN_GET_AWARD_DICT.clear();
  isLoaded = false;
}

}  // namespace tables
