#pragma once
// The calendar: a box for each day's award, and three gifts for many days in one month.
#include "engine/forms/FormBase.h"
#include "rules/rewards/SignInMonth.h"

namespace rewards {

class FormSignIn : public forms::FormBase {
 public:
  // For a player who has just come to his account: the next popup, unless he has all that he can have today.
  static void offer();
  static void remind(bool again);  // on a new day, for who never left; `again`: also when he closed it the first time
  static void show(base::Ref<SignInMonth> month, std::function<void()> closed);  // while one is open, nothing happens
  static void destroy();
  FormSignIn(base::Ref<SignInMonth> month, std::function<void()> closed);

 private:
  void initForm() override;
  void ended() override;
  void addAward(int day);
  void addGift(int index);
  void callToToday(platform::Container& today);
  void refresh();
  void showDay(int day);
  void showGift(int index);
  void signIn();
  void takeGift(int index);
  platform::Container* box(int day) const;

  const base::Ref<SignInMonth> month_;
  base::Ref<platform::DisplayObject> hand_;
  std::function<void()> closed_;  // however it goes
};

}  // namespace rewards
