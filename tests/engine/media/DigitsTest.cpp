/*
 * Checks how two displays turn a count into something visible: one places an image per digit side
 * by side, the other writes the count between a prefix and a suffix.
 */
#include "engine/media/BitmapFontDigit.h"
#include "engine/media/TextFieldDigit.h"

#include <gtest/gtest.h>

using namespace media;
using base::make, base::Ref;

TEST(BitmapFontDigit, ShowsOneImagePerDigit) {
  auto sheet = BitmapData::fromPicture(platform::Picture(64, 64));
  std::vector<Ref<BitmapData>> icons;
  for (int i = 0; i < 11; ++i) icons.push_back(BitmapData::region(sheet, {double(i), 0, 1, 8}));
  auto digits = make<BitmapFontDigit>(icons, 13, 10);
  // Each region starts at the x of its own number, so that x tells which image is shown: 5@39 is
  // image 5 at position 39.
  auto shown = [&] {
    std::string text;
    for (int i = 0; i < digits->numChildren(); ++i) {
      auto* glyph = static_cast<Bitmap*>(digits->childAt(i));
      text += std::to_string(int(glyph->bitmapData()->regionInRoot().x)) + "@" + std::to_string(int(glyph->x())) + " ";
    }
    return text;
  };
  digits->setCount(105);
  EXPECT_EQ(shown(), "10@0 1@13 0@26 5@39 ");
  platform::DisplayObject* first = digits->childAt(0);
  digits->setCount(7);
  EXPECT_EQ(shown(), "10@0 7@13 ");
  EXPECT_EQ(digits->childAt(0), first);
  digits->digitPrefix_ = 11;  // there is no image with this number
  digits->setCount(0);
  EXPECT_EQ(shown(), "0@0 ");
  digits->setCount(4294967295);
  EXPECT_EQ(digits->numChildren(), 10);

  // Images 5 and up are gone now, so the 7 of 172 is skipped and the 2 moves up to 13 without a
  // gap.
  icons.resize(5);
  digits = make<BitmapFontDigit>(icons, 13);
  digits->setCount(172);
  EXPECT_EQ(shown(), "1@0 2@13 ");
}

TEST(TextFieldDigit, ShowsWholeNumbersWhileItCounts) {
  auto text = make<TextFieldDigit>(100, 20, "-");
  text->digitPrefix_ = "HP ";
  text->digitSuffix_ = "/5000";
  text->setCount(-3);
  EXPECT_EQ(text->text(), "HP -3/5000");
  platform::Tween::to(text.get(), 1, {{prop::count, 1200}}, platform::ease::linear);
  platform::Tween::advance(0.5);
  // Halfway from -3 to 1200 is 598.5, which is shown without its fraction.
  EXPECT_EQ(text->text(), "HP 598/5000");
  platform::Tween::advance(0.5);
  EXPECT_EQ(text->count(), 1200);
}
