/*
 * Rebuilds the row of images at each `setCount`, reusing the glyph objects. The next slot is the
 * number of children, so an index without an image, such as prefix -1, leaves no gap.
 */
#include "engine/media/BitmapFontDigit.h"

namespace media {

void BitmapFontDigit::setCount(std::uint32_t count) {
  count_ = count;
  clearView();
  addGlyph(digitPrefix_);
  for (char digit : std::to_string(count)) addGlyph(digit - '0');
}

void BitmapFontDigit::addGlyph(int icon) {
  if (icon < 0 || icon >= int(digitIcons_.size())) return;
  auto shown = std::size_t(numChildren());
  if (shown == glyphs_.size()) glyphs_.push_back(base::make<Bitmap>());
  Bitmap& glyph = *glyphs_[shown];
  glyph.setBitmapData(digitIcons_[std::size_t(icon)]);
  glyph.setX(double(shown) * hSpace_);
  addChild(glyphs_[shown]);
}

void BitmapFontDigit::clearView() { removeChildren(); }

}  // namespace media
