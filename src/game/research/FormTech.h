#pragma once
// Where gold becomes stronger soldiers and magic: a row of lines, what the one in the middle does, and the button that
// raises it.
#include "engine/core/FuncOrderManager.h"
#include "engine/forms/LoadingAction.h"
#include "game/common/Carousel.h"
#include "game/common/MenuPage.h"
#include "game/research/TechBox.h"

namespace research {

class FormTech : public common::MenuPage {
 public:
  enum Tab { Warriors, Magic };
  // The first win of some levels of the first stage pays for a line of research, and the page leads the player to it.
  // The profile keeps in mind that it owes this, until the page has opened. False: it doesn't after this win.
  static bool oweLesson(int stage, int level);
  // Whether the player can pay for a further level of a line, which has been read.
  static bool canResearch(int line);

  explicit FormTech(Tab tab = Warriors);
  void onCreate() override;
  bool back() override;
  bool keepsPlayer() const override { return !mayLeave_ && (step_ == ToMagic || step_ == ToUpgrade); }

 private:
  enum Step { Free, ToMagic, ToUpgrade, ToReturn };  // where the hand of a lesson points
  void build();
  void showTab(Tab tab);
  void showDescription();
  void upgrade();
  void techUpgraded(int techType);
  void lead(Step step);
  void ended() override { popups_ = nullptr; }

  Tab tab_;
  Step step_ = Free;
  bool mayLeave_ = false;  // an upgrade of the lesson has failed without the player's fault
  resources::Drawing drawing_;
  forms::LoadingAction loading_;
  std::vector<base::Ref<TechBox>> techBoxes_;
  base::Ref<common::Carousel> carousel_;
  base::Ref<platform::Container> row_, warriors_, magic_, upgrade_;
  base::Ref<platform::TextField> description_, gain_;
  // Holds the request for the words of the line in the middle, and ends when another line stands there.
  base::Scope asked_;
  base::Ref<platform::DisplayObject> hand_;
  core::FuncOrderManager::Hold popups_;  // during a lesson, which they would cover
};

}  // namespace research
