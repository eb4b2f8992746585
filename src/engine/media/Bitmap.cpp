/*
 * Changes how displayed objects look: tint, pivot, mirroring and clipping. `enable` and `setLit`
 * both end in `tint`, which walks down through containers, while `turnBtnSpriteEnableView` tints
 * only direct children. The state lives in the objects themselves, so `filledShare` reads back the
 * clip that `fillBar` set.
 */
#include "engine/media/Bitmap.h"

#include <algorithm>

#include "platform/display/TextField.h"

namespace media::VexelUtil {
namespace {
constexpr std::uint32_t kPlain = 0xFFFFFF, kDark = 0x8C8C8C, kGray = 0x555555;
}

base::Ref<platform::Quad> coverMaskToStage(std::uint32_t color, double alpha) {
  return base::make<platform::Quad>(platform::kStageWidth, platform::kStageHeight, color, alpha);
}

void tint(platform::DisplayObject& object, std::uint32_t color) {
  if (auto* picture = dynamic_cast<platform::Image*>(&object)) picture->setTint(color);
  if (auto* text = dynamic_cast<platform::TextField*>(&object)) text->setTint(color);
  if (auto* container = dynamic_cast<platform::Container*>(&object))
    for (int i = 0; i < container->numChildren(); ++i) tint(*container->childAt(i), color);
}

void setLit(platform::DisplayObject& object, bool lit) { tint(object, lit ? kPlain : kDark); }

void enable(platform::DisplayObject& button, bool isEnabled) {
  button.setTouchable(isEnabled);
  setLit(button, isEnabled);
}

void pivotInMiddle(platform::DisplayObject& object) {
  base::Rect box = object.ownBounds();
  // The position is taken with the old matrix, before `setPivot` changes it. Placing the new pivot
  // there keeps the object where it was.
  base::Point middle{box.x + box.width / 2, box.y + box.height / 2}, position = object.matrix().apply(middle);
  object.setPivot(middle.x, middle.y);
  object.setPosition(position.x, position.y);
}

void mirror(platform::DisplayObject& object) {
  pivotInMiddle(object);
  object.setScaleX(-object.scaleX());
}

void fillBar(platform::DisplayObject& bar, double share) {
  const base::Rect whole = bar.ownBounds();
  // A bar 200 wide with a share of 0.25 gets a clip 50 wide.
  bar.setClip(base::Rect{whole.x, whole.y, whole.width * std::clamp(share, 0., 1.), whole.height});
}

double filledShare(const platform::DisplayObject& bar) {
  // Without a clip the whole bar shows, so the share is 1. The minimum of 1 avoids a division by
  // zero.
  return bar.clip() ? bar.clip()->width / std::max(bar.ownBounds().width, 1.) : 1;
}

void turnBtnSpriteEnableView(platform::Container* button, bool enable) {
  for (int i = 0; button && i < button->numChildren(); ++i)
    if (auto* picture = dynamic_cast<Bitmap*>(button->childAt(i))) picture->setTint(enable ? kPlain : kGray);
}

}  // namespace media::VexelUtil
