#pragma once
// The calendar of one month. Each day that a signed-in player comes gives the award of the next box, and so many days a
// gift; missed days cost only time. The day stays that on which the calendar was asked for.
#include <functional>
#include <set>

#include "base/Scope.h"
#include "engine/core/TimeUtil.h"
#include "rules/tables/SignInAwardDataManager.h"

namespace rewards {

class SignInMonth : public base::Object {
 public:
  // As the game service knows it, once it has heard of all days noted here. None without an answer.
  static void load(const base::Life& life, std::function<void(base::Ref<SignInMonth>)> done);
  SignInMonth(const core::TimeUtil::LocalDate& date, std::set<int> days) : date_(date), days_(std::move(days)) {}

  bool isTodaySigned() const { return days_.contains(date_.day); }
  int total() const { return int(days_.size()); }  // days signed
  int length() const { return core::TimeUtil::getDaysOfMonth(date_.year, date_.month); }

  enum Gift { Early, Ready, Taken };
  Gift gift(int index) const;      // counted from 1
  int daysFor(int index) const;    // until that gift: a short month asks for no more than it has
  bool isAnythingWaiting() const;  // today's award or a gift

  // These take today's award, or a gift. The answer says whether the player has got it.
  void signIn(const base::Life& life, std::function<void(bool)> done);
  void takeGift(int index, const base::Life& life, std::function<void(bool)> done);

 private:
  const core::TimeUtil::LocalDate date_;
  std::set<int> days_;
};

}  // namespace rewards
