#include "engine/media/BitmapFontDigit.h"

#include "engine/core/StringUtil.h"

namespace media {

void BitmapFontDigit::setCount(std::uint32_t count) {
  count_ = count;
  clearView();
  constexpr int kComma = 11;
  addGlyph(digitPrefix_, hSpace_);
  for (char sign : core::StringUtil::withCommas(count)) {
    if (sign == ',')
      addGlyph(kComma, hSpace_ / 2.);
    else
      addGlyph(sign - '0', hSpace_);
  }
}

void BitmapFontDigit::addGlyph(int icon, double width) {
  if (icon < 0 || icon >= int(digitIcons_.size())) return;
  auto shown = std::size_t(numChildren());
  if (shown == glyphs_.size()) glyphs_.push_back(base::make<Bitmap>());
  Bitmap& glyph = *glyphs_[shown];
  glyph.setBitmapData(digitIcons_[std::size_t(icon)]);
  glyph.setX(std::exchange(nextX_, nextX_ + width));
  addChild(glyphs_[shown]);
}

void BitmapFontDigit::clearView() {
  removeChildren();
  nextX_ = 0;
}

void BitmapFontDigit::clear() {
  digitIcons_.clear();
  for (auto& glyph : glyphs_) glyph->dispose();
  glyphs_.clear();
  dispose();
}

}  // namespace media
