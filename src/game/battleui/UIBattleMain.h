#pragma once
// All that stands around board and lane: backs, gauges, boxes, the patient with his wishes, the shelf of stars. What
// the player may use is used here.
#include "game/battleui/Gauges.h"
#include "game/battleui/GoalView.h"
#include "game/battleui/PatientMovieSpineBattle.h"
#include "game/battleui/PowerBox.h"
#include "game/battleui/WishView.h"

namespace battleui {

// Points that rise from where they were won.
struct IconScoreTxtMini : platform::Container {
  IconScoreTxtMini(const resources::ScreenAtlas& atlas, std::uint32_t points);
  void add(std::uint32_t points) { digits_->setCount(digits_->count() + points); }

 private:
  base::Ref<media::BitmapFontDigit> digits_;
};

class UIBattleMain : public forms::View {
 public:
  static constexpr double kFlash = 350;  // ms from a win to a white flash, under which the patient turns well
  // What flies to the gauges does so in a layer above everything.
  UIBattleMain(battle::Battle& battle, const resources::Drawing& drawing, base::Ref<platform::Container> above)
      : battle_(battle), drawing_(drawing), above_(std::move(above)) {}
  void onCreate() override;

 private:
  void buildBack();
  void buildBoxes();
  void follow();
  void rejoice();
  void showPatient();
  void showPower(PowerBox& box);
  void buy(int item);
  void offerBadge(int item);
  void offer(int item);

  battle::Battle& battle_;
  resources::Drawing drawing_;
  base::Ref<platform::Container> above_;
  base::Ref<Gauges> gauges_;
  base::Ref<GoalView> goal_;
  int patientNumber_ = 0;  // through all stages
  base::Ref<PatientMovieSpineBattle> patient_;
  base::Ref<platform::DisplayObject> inBed_;  // the patient, ill or well
  base::Ref<WishView> wishes_;
  bool isWon_ = false;
};

}  // namespace battleui
