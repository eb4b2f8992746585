#include "engine/media/Bitmap.h"

namespace media::VexelUtil {
namespace {
constexpr std::uint32_t kPlain = 0xFFFFFF, kGrey = 0x555555;
}

base::Ref<platform::Quad> coverMaskToStage(std::uint32_t colour, double alpha) {
  return base::make<platform::Quad>(960, 640, colour, alpha);
}

void pivotInMiddle(platform::DisplayObject& object) {
  base::Rect box = object.ownBounds();
  base::Point middle{box.x + box.width / 2, box.y + box.height / 2}, place = object.matrix().apply(middle);
  object.setPivot(middle.x, middle.y);
  object.setPosition(place.x, place.y);
}

void turnBtnSpriteEnableView(platform::Container* button, bool enable) {
  for (int i = 0; button && i < button->numChildren(); ++i)
    if (auto* picture = dynamic_cast<Bitmap*>(button->childAt(i))) picture->setTint(enable ? kPlain : kGrey);
}

}  // namespace media::VexelUtil
