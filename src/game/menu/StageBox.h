#pragma once
// A stage's picture on the rope, with a padlock while it is closed.
#include "engine/forms/View.h"
#include "engine/media/TweenShadowVexel.h"
#include "engine/resources/Drawing.h"
#include "rules/profile/Progress.h"

namespace menu {

class StageBox : public forms::View {
 public:
  StageBox(int stage, std::function<void()> tapped) : stage_(stage), tapped_(std::move(tapped)) {}
  void onCreate() override;
  // The padlock bursts, the frame shines, and the box answers as if it had been tapped.
  void doOpenStageEffect();

  static constexpr int kStages = 6, kPlayable = profile::Progress::kPlayableStages;
  static double distance(int stage);  // how far along the rope the stage hangs from the place that the drawing shows

 private:
  void addLock(const resources::Drawing& drawing);
  void startIconShadow(std::function<void()> over);

  const int stage_;
  const std::function<void()> tapped_;
  base::Ref<media::Bitmap> frame_, lock_;
  base::Ref<media::TweenShadowVexel> shadow_;
};

}  // namespace menu
