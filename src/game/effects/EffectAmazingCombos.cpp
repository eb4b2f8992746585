/*
 * Loads the image of a word, puts it into a container at `at`, and runs one of two animations
 * depending on `kind`. Both lead to the same fade, which passes `ended` on.
 */
#include "game/effects/EffectAmazingCombos.h"

#include "engine/input/DisplayUtil.h"

namespace effects {

void showAmazingCombos(
    const base::Life& life, const base::Ref<platform::Container>& into, int kind, base::Point at, Done ended,
    double scale) {
  namespace prop = platform::prop;
  // Position of each image relative to `at`. The images are centered, and mostly above that point.
  static constexpr base::Point kOffsets[] = {{-55, -68},   {-95, -115}, {-125, -178},
                                             {-125, -140}, {-80, -130}, {-80, -150}};
  resources::DataIconBattleResource.getSingleData(
      life, std::uint32_t(kind), [=](const base::Ref<media::BitmapData>* texture) {
        if (!texture) return callIfSet(ended);
        auto word = base::make<platform::Container>();
        auto picture = base::make<media::Bitmap>(*texture);
        // The offset applies inside `word`, so it scales along: at `scale` 0.5, kind 0 sits at
        // (-27.5, -34) from `at`. A kind outside the table keeps its corner at `at`.
        if (kind >= 0 && kind < int(std::size(kOffsets))) picture->setPosition(kOffsets[kind].x, kOffsets[kind].y);
        word->addChild(picture);
        word->setPosition(at.x, at.y);
        word->setScale(scale);
        word->setTouchable(false);
        into->addChild(word);
        // Warnings fade in 0.2 s, words of praise in 0.5 s.
        auto fade = [=] { input::DisplayUtil::fadeAway(life, word.get(), kind > 3 ? 0.2 : 0.5, ended); };
        if (kind > 3)
          return input::DisplayUtil::shakeObj(base::Scope::program(), word.get(), {.times = 30, .amp = 15}, fade);
        // With `from`, the tween starts at the given values and ends at the current ones, so the
        // word grows from nothing to `scale`.
        platform::Tween::to(
            word.get(), 0.5, {{prop::scale, 0}, {prop::alpha, 0}}, platform::ease::backOut,
            {.from = true, .completed = fade});
      });
}

}  // namespace effects
