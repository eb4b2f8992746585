#pragma once
// The patient beside the board: idles, has fun now and then, and takes part in what happens.
#include "game/common/PatientMovieSpine.h"
#include "rules/battle/WinLossManager.h"
#include "rules/hazards/Patient.h"

namespace battleui {

class PatientMovieSpineBattle : public common::PatientMovieSpine {
 public:
  using PatientMovieSpine::PatientMovieSpine;
  void onCreate() override;
  void rejoice();  // the patient celebrates until the battle's scene ends

 protected:
  virtual void displayEffectAmazing(hazards::Amazing word);
  bool isOver_ = false;  // the patient goes on with what the battle's end has begun

 private:
  void handleCombos(int count);
  void showWord(hazards::Amazing word);
  void addStars();
  void removeStars();

  bool isAmazing_ = false;  // a word of praise is on the screen
  base::Ref<platform::DisplayObject> stars_;
};

// The referee of a versus battle: cheers at all that happens, and takes the result to heart.
class PatientMovieSpineBattle_PVP : public PatientMovieSpineBattle {
 public:
  using PatientMovieSpineBattle::PatientMovieSpineBattle;
  void onCreate() override;

 private:
  void displayEffectAmazing(hazards::Amazing) override { toCheer(); }
  void handleResult(battle::Result result);
};

}  // namespace battleui
