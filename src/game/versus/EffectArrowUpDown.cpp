/*
 * Shows a looping arrow and, if the count is above 0, a signed number beside it: green with "+"
 * for up, pink with "-" for down.
 */
#include "game/versus/EffectArrowUpDown.h"

#include "engine/media/FontManager.h"
#include "game/effects/Effects.h"
#include "platform/display/TextField.h"

namespace versus {

void EffectArrowUpDown::onCreate() {
  constexpr std::uint32_t kGreen = 0x00FF00, kPink = 0xFF00FF;
  constexpr base::Point kNumber{8, -20};
  View::onCreate();
  setTouchable(false);
  effects::makeLooping(
      scope_, resources::DataGameEffectResource, isUp_ ? resources::RankUp : resources::RankDown,
      [this](const base::Ref<media::BitmapMovie_Timer>& arrow) {
        // Index 0 keeps the arrow behind the number, even if the movie arrives after it.
        if (arrow) addChildAt(arrow, 0);
      });
  if (count_ <= 0) return;
  auto number = base::make<platform::TextField>(
      100, 22, (isUp_ ? "+" : "-") + std::to_string(count_), media::FontManager::BITMAP_FONT_STAGE_TXT, 28,
      isUp_ ? kGreen : kPink);
  number->setAlign(platform::Align::Left);
  media::VexelUtil::put(*this, number, kNumber);
}

}  // namespace versus
