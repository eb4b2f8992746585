#pragma once
// The nurse. She drops in when the heart flower has lost half of its health, and fills it up again: the first time for
// free, later for diamonds. A guide introduces her once to each player.
#include "game/battle/SceneLanx.h"
#include "rules/battle/Battle.h"

namespace battle {

class AddBloodMovie : public forms::View {
 public:
  static constexpr int kPrice = 20;
  AddBloodMovie(Battle& battle, SceneLanx& lane) : battle_(battle), lane_(lane) {}
  void onCreate() override;
  void dismiss();  // sends the nurse away, as the battle is decided

 private:
  bool isNeeded() const;
  bool isFree() const;
  void handle();
  void come();
  void introduce();
  void offer();
  void accept();
  void rise();
  void refill();
  void leave();

  Battle& battle_;
  SceneLanx& lane_;
  base::Ref<platform::DisplayObject> nurse_;
  base::Scope visit_;    // all that the nurse still has to do ends with this scope
  bool isBusy_ = false;  // the player is thinking about the nurse's offer, or she is at work
};

}  // namespace battle
