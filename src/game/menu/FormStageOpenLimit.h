#pragma once
// A stage that has been reached stays shut until one of three conditions is met: versus battles, challenges, diamonds.
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlas.h"
#include "game/scenes/Services.h"
#include "rules/profile/Progress.h"

namespace menu {

inline resources::ScreenAtlas FormStageOpenLimitResourceManager{"gemui_vexel/formstageopenlimit/FormStageOpenLimit"};

class FormStageOpenLimit : public forms::Window<FormStageOpenLimit> {
 public:
  static auto& art() { return FormStageOpenLimitResourceManager; }
  // `opened` is called once the stage is open and the form has gone.
  FormStageOpenLimit(int stage, std::function<void()> opened)
      : Window("FormStageOpenLimit"), stage_(stage), opened_(std::move(opened)) {}

 private:
  void build() override;
  using Box = base::Ref<media::Sprite>;
  Box addBox(int number, const char* icon, const std::string& text, int need);
  void addCount(int number, const char* icon, const std::string& text, int need, int have, scenes::Page page);
  void addPrice();
  void onBtnUnLock();
  void onBtnOtherClick();
  void pay();
  void openStage();

  const int stage_;
  const profile::Progress::StageLimit& limit_ = profile::Progress::limitOf(stage_);
  const std::function<void()> opened_;
  bool complete_ = false;  // enough versus battles or challenges have been played to open the stage
};

}  // namespace menu
