#pragma once
// Images from texture atlases, and helpers that place, tint and disable anything that is drawn.
#include "engine/media/BitmapDataAtlas.h"
#include "platform/display/Image.h"

namespace media {

using Sprite = platform::Container;

// An image. `setBitmapData` also gives it the size of the new texture.
class Bitmap : public platform::Image {
 public:
  explicit Bitmap(base::Ref<BitmapData> picture = {}) { setBitmapData(std::move(picture)); }
  const base::Ref<BitmapData>& bitmapData() const { return texture(); }
  void setBitmapData(base::Ref<BitmapData> picture) {
    setTexture(std::move(picture));
    fitToTexture();
  }
};

// Small helpers for displayed objects.
namespace VexelUtil {

inline void removeAllChild(platform::Container* container) {
  if (container) container->removeChildren(true);
}
// Creates a half-transparent cover as large as the stage, which also blocks touches. The caller has to add it.
base::Ref<platform::Quad> coverMaskToStage(std::uint32_t color = 0, double alpha = 0.5);
// Shows a button as enabled or disabled. The images of a disabled button are gray; its texts don't change.
void turnBtnSpriteEnableView(platform::Container* button, bool enable);
// Multiplies the colors of an object, and of everything in it, by this color. White removes the tint.
void tint(platform::DisplayObject& object, std::uint32_t color);
// Shows an object in its normal colors or, if it isn't selected or available, darkened.
void setLit(platform::DisplayObject& object, bool lit);
// Enables a button, or disables and darkens it.
void enable(platform::DisplayObject& button, bool isEnabled);
// Lets an object scale and rotate about its center from now on. It doesn't move.
void pivotInMiddle(platform::DisplayObject& object);
void mirror(platform::DisplayObject& object);  // flips it horizontally about its center
// Shows only this share of a bar, from 0 to 1. The rest is hidden, so a short bar keeps its round end. A mirrored bar
// fills from the right.
void fillBar(platform::DisplayObject& bar, double share);
double filledShare(const platform::DisplayObject& bar);
// For tweens that fill a bar.
inline constexpr platform::Member filled = {
    [](const base::Object& bar) { return filledShare(static_cast<const platform::DisplayObject&>(bar)); },
    [](base::Object& bar, double share) { fillBar(static_cast<platform::DisplayObject&>(bar), share); }};
// Adds an object to a container at this position, and returns it.
template <class T>
base::Ref<T> put(platform::Container& container, base::Ref<T> object, base::Point position = {}) {
  object->setPosition(position.x, position.y);
  container.addChild(object);
  return object;
}

}  // namespace VexelUtil

}  // namespace media
