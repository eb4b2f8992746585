#pragma once
// The calendar: a box for each day's award, and three gifts for many days in one month.
#include "engine/forms/FormBase.h"
#include "rules/rewards/SignInMonth.h"

namespace rewards {

class FormSignIn : public forms::FormBase {
 public:
  // Shows the calendar as the next popup to a player who has just signed in, unless he has taken all that he can have
  // today.
  static void offer();
  // Shows it on a new day to a player who has stayed in the game; `again` also when he has closed it once.
  static void remind(bool again);
  // Does nothing while the calendar is open.
  static void show(base::Ref<SignInMonth> month, std::function<void()> closed);
  static void destroy();
  FormSignIn(base::Ref<SignInMonth> month, std::function<void()> closed);

 private:
  void initForm() override;
  void back() override;
  void ended() override;
  void addAward(int day);
  void addGift(int index);
  void pulse(platform::DisplayObject* picture);
  void callToToday(platform::Container& today);
  void refresh();
  void showDay(int day);
  void showGift(int index);
  void signIn();
  void takeGift(int index);
  platform::Container* box(int day) const;

  const base::Ref<SignInMonth> month_;
  base::Ref<platform::DisplayObject> hand_;
};

}  // namespace rewards
