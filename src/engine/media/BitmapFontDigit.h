#pragma once
// Shows a number with one image per digit. The distance between digits is fixed.
#include "engine/media/Bitmap.h"

namespace media {

class BitmapFontDigit : public Sprite {
 public:
  // `digitIcons`: images of the digits 0 to 9 and the plus. `digitPrefix`: index of the image that is shown before the
  // number, or -1.
  BitmapFontDigit(std::vector<base::Ref<BitmapData>> digitIcons, int hSpace, int digitPrefix = -1)
      : digitPrefix_(digitPrefix), digitIcons_(std::move(digitIcons)), hSpace_(hSpace) {}

  std::uint32_t count() const { return count_; }
  void setCount(std::uint32_t count);
  void clearView();

  int digitPrefix_;

 private:
  void addGlyph(int icon);

  std::vector<base::Ref<BitmapData>> digitIcons_;
  int hSpace_;
  std::uint32_t count_ = 0;
  std::vector<base::Ref<Bitmap>> glyphs_;  // kept for reuse; only the first ones are displayed
};

}  // namespace media
