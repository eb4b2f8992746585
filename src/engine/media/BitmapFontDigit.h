#pragma once
// A count as one picture for each digit, a fixed step apart whatever their widths.
#include "engine/media/Bitmap.h"

namespace media {

class BitmapFontDigit : public Sprite {
 public:
  // Pictures 0 to 9 are the digits; the prefix is the index of one that stands before them, -1 for none.
  BitmapFontDigit(std::vector<base::Ref<BitmapData>> digitIcons, int hSpace, int digitPrefix = -1)
      : digitPrefix_(digitPrefix), digitIcons_(std::move(digitIcons)), hSpace_(hSpace) {}

  std::uint32_t count() const { return count_; }
  void setCount(std::uint32_t count);
  void clearView();
  void clear() override;  // the pictures stay their atlas's

  int digitPrefix_;

 private:
  void place(int icon);

  std::vector<base::Ref<BitmapData>> digitIcons_;
  int hSpace_;
  std::uint32_t count_ = 0;
  std::vector<base::Ref<Bitmap>> glyphs_;  // as many as were ever shown at once; the first ones are children
};

}  // namespace media
