#pragma once
// The card of a stage on the rope. It has a padlock while the stage is closed.
#include "engine/forms/View.h"
#include "engine/media/TweenShadowVexel.h"
#include "engine/resources/Drawing.h"
#include "rules/profile/Progress.h"

namespace menu {

class StageBox : public forms::View {
 public:
  StageBox(int stage, std::function<void()> tapped) : stage_(stage), tapped_(std::move(tapped)) {}
  void onCreate() override;
  // Shows how the stage opens: the padlock fades and the frame shines. Then it calls `tapped`.
  void doOpenStageEffect();

  static constexpr int kStages = 6, kPlayable = profile::Progress::kPlayableStages;
  static double ropeOffset(int stage);  // the stage's offset along the rope from its position in the drawing

 private:
  void addLock(const resources::Drawing& drawing);
  void startIconShadow(std::function<void()> over);

  const int stage_;
  const std::function<void()> tapped_;
  base::Ref<media::Bitmap> frame_, lock_;
  base::Ref<media::TweenShadowVexel> shadow_;
};

}  // namespace menu
