#pragma once
// What a challenge run brought: points, the best so far, and experience that fills its bar level by level. All of it
// has been stored before; here it is only shown.
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlas.h"
#include "rules/battle/Career.h"

namespace battleui {

inline resources::ScreenAtlas FormChallengeResultResourceManager{
    "gemui_vexel/formchallengeresault/formChallengeResault"};

class FormChallengeResult : public forms::Window<FormChallengeResult> {
 public:
  static auto& art() { return FormChallengeResultResourceManager; }
  explicit FormChallengeResult(const battle::Run& run);

 private:
  void build() override;
  void back() override { next(); }
  void missed() override;
  void buildScore();
  void showBest(double delay);  // ms
  void buildExperience();
  void doProgressAction();
  void showLevel();
  void next();
  void upgrade();

  const battle::Run run_;
  int level_, exp_, left_;  // level and experience as the bar shows them, and the experience that it still has to add
  base::Ref<media::Bitmap> bar_;
  base::Ref<platform::Container> figures_;  // what it has reached, in per cent
  base::Ref<platform::TextField> levelText_, rate_;
};

}  // namespace battleui
