#pragma once
// Shows the three conditions for a new stage: a number of versus battles, a number of challenges, or a price in
// diamonds. The player has reached the stage already, but has to meet one of them to open it.
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlas.h"
#include "game/scenes/Services.h"
#include "rules/profile/Progress.h"

namespace menu {

inline resources::ScreenAtlas FormStageOpenLimitResourceManager{"gemui_vexel/formstageopenlimit/FormStageOpenLimit"};

class FormStageOpenLimit : public forms::Window<FormStageOpenLimit> {
 public:
  static auto& art() { return FormStageOpenLimitResourceManager; }
  // `opened` is called when the stage is open and the form has closed.
  FormStageOpenLimit(int stage, std::function<void()> opened)
      : Window("FormStageOpenLimit"), stage_(stage), opened_(std::move(opened)) {}

 private:
  void build() override;
  using Box = base::Ref<media::Sprite>;
  Box addBox(int number, const char* icon, const std::string& text, int need);
  void addCondition(int number, const char* icon, const std::string& text, int need, int have, scenes::Page page);
  void addPrice();
  void onBtnUnLock();
  void onBtnOtherClick();
  void pay();
  void openStage();

  const int stage_;
  const profile::Progress::StageLimit& limit_ = profile::Progress::limitOf(stage_);
  const std::function<void()> opened_;
  bool canOpen_ = false;  // enough versus battles or challenges have been played to open the stage
};

}  // namespace menu
