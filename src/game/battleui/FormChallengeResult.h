#pragma once
// The result of a challenge run: points, the best score so far, and the experience, which fills a bar level by level.
// Everything has been saved before this form opens.
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlas.h"
#include "rules/battle/Career.h"

namespace battleui {

inline resources::ScreenAtlas FormChallengeResultResourceManager{
    "gemui_vexel/formchallengeresault/formChallengeResault"};

class FormChallengeResult : public forms::Window<FormChallengeResult> {
 public:
  static auto& art() { return FormChallengeResultResourceManager; }
  explicit FormChallengeResult(const battle::RunResult& run);

 private:
  void build() override;
  void back() override { next(); }
  void onLoadFailed() override;
  void buildScore();
  void showBest(const base::Ref<platform::TextField>& history, double delayMs);
  void buildExperience();
  void doProgressAction();
  void showLevel();
  void next();
  void upgrade();

  const battle::RunResult run_;
  // The level and the experience that the bar shows, and the experience that is still to be added.
  int level_, exp_, expLeft_;
  base::Ref<media::Bitmap> bar_;
  base::Ref<platform::Container> percentage_;  // the number on the bar with its percent sign
  base::Ref<platform::TextField> levelText_, percentText_;
};

}  // namespace battleui
