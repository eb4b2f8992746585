#pragma once
#include "engine/media/BitmapDataAtlas.h"
#include "platform/display/Image.h"

namespace media {

using Sprite = platform::Container;

// Shows a picture at the picture's own size. Never owns the texture.
class Bitmap : public platform::Image {
 public:
  explicit Bitmap(base::Ref<BitmapData> picture = {}) { setBitmapData(std::move(picture)); }
  const base::Ref<BitmapData>& bitmapData() const { return texture(); }
  void setBitmapData(base::Ref<BitmapData> picture) {
    setTexture(std::move(picture));
    fitToTexture();
  }
};

// Small helpers that every screen uses.
namespace VexelUtil {

inline void removeAllChild(platform::Container* container) {
  if (container) container->removeChildren(true);
}
// A stage-wide cover that takes touches; not yet on the stage.
base::Ref<platform::Quad> coverMaskToStage(std::uint32_t color = 0, double alpha = 0.5);
// The look of a button that is off: its pictures, not its texts, turn grey.
void turnBtnSpriteEnableView(platform::Container* button, bool enable);
// All pictures and texts in it, multiplied by a colour; white takes it off.
void tint(platform::DisplayObject& object, std::uint32_t color);
// What is chosen, or can be had, stands in the light; the rest half in the dark.
void light(platform::DisplayObject& object, bool lit);
// A button that can be pressed or, dark, can't.
void enable(platform::DisplayObject& button, bool able);
// It scales and turns about its middle from now on, and stays where it is.
void pivotInMiddle(platform::DisplayObject& object);
void mirror(platform::DisplayObject& object);  // where it stands
// Adds the object at this place, and hands it back.
template <class T>
base::Ref<T> put(platform::Container& into, base::Ref<T> object, base::Point place = {}) {
  object->setPosition(place.x, place.y);
  into.addChild(object);
  return object;
}

}  // namespace VexelUtil

}  // namespace media
