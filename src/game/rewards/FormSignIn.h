#pragma once
// The calendar of gifts. On each day, the player can claim the award of the next box. Three larger gifts follow after
// certain numbers of awards in a month.
#include "engine/forms/FormBase.h"
#include "engine/forms/Single.h"
#include "rules/rewards/SignInMonth.h"

namespace rewards {

class FormSignIn : public forms::Single<FormSignIn, forms::FormBase> {
 public:
  // Queues the calendar as a popup if today's award is waiting. Does this once for each date, since players may leave
  // the game open overnight. Guests have no calendar.
  static void offer();
  // Does nothing while the calendar is open.
  static void show(base::Ref<SignInMonth> month, std::function<void()> closed);
  FormSignIn(base::Ref<SignInMonth> month, std::function<void()> closed);

 private:
  void initForm() override;
  void back() override;
  void addAward(int day);
  void addGift(int index);
  void refresh();
  void showDay(int day);
  void showGift(int index);
  void signIn();
  void takeGift(int index);
  platform::Container* box(int day) const;

  const base::Ref<SignInMonth> month_;
};

}  // namespace rewards
