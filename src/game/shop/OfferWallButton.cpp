/*
 * Adds a word to the pirate figure when its data has loaded, in a box of 72 by 40 whose corner
 * lies at 17, -100 from the figure's origin.
 */
#include "game/shop/OfferWallButton.h"

#include "engine/media/Bitmap.h"
#include "engine/media/FontManager.h"
#include "engine/texts/Text.h"
#include "platform/display/TextField.h"

namespace shop {

void OfferWallButton::onLoaded() {
  constexpr base::Rect kSail{17, -100, 72, 40};
  constexpr double kSize = 36;
  SpineFigure::onLoaded();
  auto word = base::make<platform::TextField>(
      kSail.width, kSail.height, texts::Text::TEXT_VS_CHALLENGE_ITEM_NEW_FREE,
      media::FontManager::BITMAP_FONT_STAGE_TXT, kSize, 0xFFFFFF);
  word->setShrink(true);
  media::VexelUtil::put(*this, word, {kSail.x, kSail.y});
}

}  // namespace shop
