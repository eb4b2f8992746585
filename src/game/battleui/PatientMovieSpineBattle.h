#pragma once
// The patient beside the board, who reacts to what happens there, and has some fun now and then.
#include "game/common/PatientMovieSpine.h"
#include "rules/battle/WinLossManager.h"
#include "rules/hazards/Patient.h"

namespace battleui {

class PatientMovieSpineBattle : public common::PatientMovieSpine {
 public:
  using PatientMovieSpine::PatientMovieSpine;
  void onCreate() override;

 protected:
  virtual void displayEffectAmazing(hazards::PatientEvent word);
  bool isOver_ = false;  // the battle is over, so the patient no longer has fun now and then

 private:
  void handleCombos(int count);
  void showPraise(hazards::PatientEvent word);
  void addStars();
  void removeStars();

  bool isAmazing_ = false;  // a word of praise is on the screen
  base::Ref<platform::DisplayObject> stars_;
};

// The referee of a versus battle, who cheers instead of showing words of praise or warning, and is sad if the player
// doesn't win.
class PatientMovieSpineBattle_PVP : public PatientMovieSpineBattle {
 public:
  using PatientMovieSpineBattle::PatientMovieSpineBattle;
  void onCreate() override;

 private:
  void displayEffectAmazing(hazards::PatientEvent) override { toCheer(); }
  void handleResult(battle::Result result);
};

}  // namespace battleui
