/*
 * Builds a fixed panel with small pictures scattered over it; the whole board ignores touches.
 */
#include "game/common/DescriptionBoard.h"

#include "engine/media/Bitmap.h"
#include "engine/resources/ScreenAtlases.h"

namespace common {

void DescriptionBoard::onCreate() {
  constexpr base::Point kFragments[] = {{10, 8},    {74, 57},  {137, 131}, {243, 37}, {376, 116},
                                        {424, 124}, {495, 19}, {603, 34},  {644, 119}};
  Container::onCreate();
  setTouchable(false);
  auto& atlas = resources::HudMenuMainResourceManager;
  addChild(base::make<platform::NineSlice>(atlas.picture("DiscriptionBoard"), base::Rect{40, 30, 54, 30}, 689, 176));
  auto fragments = atlas.series("IconFragment");
  // Stops at the shorter list: of 12 pictures only the first 9 are used, and with 5 pictures the
  // last four positions stay empty.
  for (std::size_t i = 0; i < std::min(fragments.size(), std::size(kFragments)); ++i) {
    auto fragment = base::make<media::Bitmap>(fragments[i]);
    fragment->setPosition(kFragments[i].x, kFragments[i].y);
    addChild(fragment);
  }
}

}  // namespace common
