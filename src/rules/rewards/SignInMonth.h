#pragma once
// The calendar of presents for one month, for players with an account. Once a day, the player can take the award of the
// next box. Players who have taken a certain number of these awards also get a gift. A missed day only delays the next
// award. "Today" is always the day on which the calendar was loaded.
#include <functional>
#include <set>

#include "base/Scope.h"
#include "engine/core/TimeUtil.h"
#include "rules/tables/SignInAwardDataManager.h"

namespace rewards {

class SignInMonth : public base::Object {
 public:
  // Reports days that the game service doesn't know yet, then loads the calendar from it. `done` gets null if the
  // calendar can't be loaded.
  static void load(const base::Life& life, std::function<void(base::Ref<SignInMonth>)> done);
  SignInMonth(const core::TimeUtil::LocalDate& date, std::set<int> days) : date_(date), days_(std::move(days)) {}

  bool isTodaySigned() const { return days_.contains(date_.day); }
  int total() const { return int(days_.size()); }  // number of days on which the award was taken
  int length() const { return core::TimeUtil::getDaysOfMonth(date_.year, date_.month); }

  enum Gift { Early, Ready, Taken };
  Gift gift(int index) const;    // `index` counts from 1
  int daysFor(int index) const;  // days needed for that gift, but never more than the month has

  // These give the player today's award, or a gift. `done` is called with true if that succeeded. `isLocal`: see
  // `Terms`.
  void signIn(const base::Life& life, std::function<void(bool)> done);
  void takeGift(int index, const base::Life& life, std::function<void(bool)> done, bool isLocal = false);
  // Gives the player a gift that is ready, even offline. This can be the last chance, since each month has new gifts.
  void giveRemainingGift(int index) {
    takeGift(index, base::Scope::program(), [](bool) {}, true);
  }

 private:
  const core::TimeUtil::LocalDate date_;
  std::set<int> days_;
};

}  // namespace rewards
