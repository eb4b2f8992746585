#include "game/menu/StageBox.h"

#include "engine/forms/Input.h"
#include "engine/resources/ScreenAtlases.h"

namespace menu {

using profile::Progress;
using resources::Drawing, resources::VELBROOK_STAGE_INFOS;
namespace prop = platform::prop;

// For each stage, the state of the drawing that contains its card. Each state has its own section of the rope.
static constexpr const char* kRopeSections[StageBox::kStages] = {"start", "middle", "middle", "middle", "end", "end"};

static Drawing drawingOf(int stage) {
  return Drawing(resources::HudMenuMainResourceManager, "HudMenuMain-stages")
      .in(kRopeSections[stage])
      .of("stage-" + std::to_string(stage));
}

static std::string frameOf(int stage) {
  return "PhotoFrame_" + std::to_string(VELBROOK_STAGE_INFOS[stage].frameStyle + 1);
}

// The pictures have different distances from their frames, so the positions of the frames count.
static double xInDrawing(int stage) { return drawingOf(stage).at(frameOf(stage)).box.x; }

// Each section of the rope has its own coordinates in the drawing. Where a new section begins, this adds an offset, so
// that all neighbors are equally far apart.
double StageBox::ropeOffset(int stage) {
  double interval = xInDrawing(2) - xInDrawing(1), offset = 0;
  for (int i = 1; i <= stage; ++i)
    if (kRopeSections[i] != kRopeSections[i - 1]) offset += xInDrawing(i - 1) + interval - xInDrawing(i);
  return offset;
}

void StageBox::onCreate() {
  View::onCreate();
  name = "stage-" + std::to_string(stage_);
  const std::string area = VELBROOK_STAGE_INFOS[stage_].area;
  bool isComingSoon = stage_ == kStages - 1,
       isClosed = !isComingSoon && (stage_ >= kPlayable || !Progress::isStageOpen(stage_));
  Drawing drawing = drawingOf(stage_);
  auto picture = drawing.picture(*this, area);
  if (isClosed) picture->setTint(0x555555);
  frame_ = drawing.picture(*this, frameOf(stage_));
  if (isClosed || (!isComingSoon && Progress::getStageOpenIndex() < stage_)) addLock(drawing);
  if (!isComingSoon) drawing.picture(*this, "Word" + area);
  for (const char* clip : stage_ % 2 ? std::array{"Hook_4", "Hook_3"} : std::array{"Hook_2", "Hook_1"})
    drawing.picture(*this, clip)->setTouchable(false);
  setX(ropeOffset(stage_));
  bind(this, tapped_, input::Press::Fade);
}

void StageBox::addLock(const Drawing& drawing) {
  lock_ = drawing.picture(*this, "StageLock");
  media::VexelUtil::pivotInMiddle(*lock_);
}

void StageBox::doOpenStageEffect() {
  if (!lock_) return tapped_();
  platform::Tween::to(
      lock_.get(), 1, {{prop::scale, 14}, {prop::alpha, 0}}, platform::ease::quadOut,
      {.life = scope_, .completed = [this, hold = forms::InputHold::take()] {
         lock_->setVisible(false);
         startIconShadow([this, hold] {
           hold.release();
           tapped_();
         });
       }});
}

void StageBox::startIconShadow(std::function<void()> over) {
  shadow_ = base::make<media::TweenShadowVexel>(frame_.get(), 100, 1500, 2);
  shadow_->start({.duration = 1000, .completed = std::move(over)});
}

}  // namespace menu
