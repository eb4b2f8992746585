#pragma once
// The nurse. When the player's base, the heart flower, has lost half of its health, she drops down beside it and offers
// to restore it: the first time for free, later for diamonds. A lesson introduces her when she comes for the first
// time.
#include "game/battle/SceneLanx.h"
#include "rules/battle/Battle.h"

namespace battle {

class AddBloodMovie : public forms::View {
 public:
  static constexpr int kPrice = 20;
  AddBloodMovie(Battle& battle, SceneLanx& lane) : battle_(battle), lane_(lane) {}
  void onCreate() override;
  void dismiss();  // sends the nurse away if she is there

 private:
  bool isNeeded() const;
  int price() const;
  bool isLessonDue() const;
  void handleHp();
  void appear();
  void land();
  void startLesson();
  void offer();
  void accept();
  void rise();
  void refill();
  void leave();

  Battle& battle_;
  SceneLanx& lane_;
  base::Ref<platform::DisplayObject> nurse_;
  base::Scope visit_;    // ends the nurse's pending callbacks when she leaves
  bool isBusy_ = false;  // true from the tap on the nurse until the player declines or she leaves
};

}  // namespace battle
