#pragma once
// Everything around board and lane: the background, gauges, the buttons for magic and items, the patient with the
// clouds of wishes, and the shelf of stars.
#include "game/battleui/Gauges.h"
#include "game/battleui/GoalView.h"
#include "game/battleui/PatientMovieSpineBattle.h"
#include "game/battleui/PowerBox.h"
#include "game/battleui/WishView.h"

namespace battleui {

// A number of points that rises from the place where they were won.
struct IconScoreTxtMini : platform::Container {
  IconScoreTxtMini(const resources::ScreenAtlas& atlas, std::uint32_t points);
  void add(std::uint32_t points) { digits_->setCount(digits_->count() + points); }

 private:
  base::Ref<media::BitmapFontDigit> digits_;
};

class UIBattleMain : public forms::View {
 public:
  // `above` lies above everything except the pause menu. It contains the gauges of the bases, and everything that
  // flies.
  UIBattleMain(battle::Battle& battle, const resources::Drawing& drawing, base::Ref<platform::Container> above)
      : battle_(battle), drawing_(drawing), above_(std::move(above)) {}
  void onCreate() override;
  void celebrate();  // after a patient's last level, the patient gets well

 private:
  void buildBack();
  void buildBoxes();
  void update();
  void showPatient();
  void showPower(PowerBox& box);
  void offerNowOrLater(int item);
  void offerBadge(int item);
  void offer(int item);

  battle::Battle& battle_;
  resources::Drawing drawing_;
  base::Ref<platform::Container> above_;
  base::Ref<Gauges> gauges_;
  base::Ref<GoalView> goal_;
  int patientNumber_ = 0;  // patients are numbered across all stages
  base::Ref<PatientMovieSpineBattle> patient_;
  base::Ref<platform::DisplayObject> patientInBed_;  // the patient beside the board, ill or healthy
  base::Ref<WishView> wishes_;
};

}  // namespace battleui
