#pragma once
// The research page, on which the player buys stronger soldiers and magic. Each line of research is a box in a row. The
// page describes the line in the middle, and has a button to upgrade it. It also gives the lessons on how to buy an
// upgrade.
#include "engine/core/FuncOrderManager.h"
#include "engine/forms/LoadingAction.h"
#include "game/common/Carousel.h"
#include "game/common/MenuPage.h"
#include "game/research/TechBox.h"
#include "rules/research/Lines.h"

namespace research {

class FormTech : public common::MenuPage {
 public:
  explicit FormTech(Kind tab = Kind::Soldiers);
  void onCreate() override;
  bool back() override;

 private:
  enum Step { NoLesson, ToMagic, ToUpgrade, ToReturn };  // where the hand of a lesson points
  void build();
  void showTab(Kind tab);
  void showDescription();
  void upgrade();
  void showStep(Step step);
  void onDisposed() override { popupHold_ = nullptr; }

  Kind tab_;
  Step step_ = NoLesson;
  resources::Drawing drawing_;
  forms::LoadingAction loading_;
  std::vector<base::Ref<TechBox>> techBoxes_;
  base::Ref<common::Carousel> carousel_;
  base::Ref<platform::Container> row_, warriors_, magic_, upgrade_;
  base::Ref<platform::TextField> description_;
  base::Ref<platform::DisplayObject> hand_;
  core::FuncOrderManager::Hold popupHold_;  // delays popups during a lesson, since they would cover it
};

}  // namespace research
