#include "game/menu/Cards.h"

#include "base/Join.h"
#include "engine/core/Util.h"

namespace menu {

void slideIn(const base::Life& life, const std::vector<Card>& cards, std::function<void()> arrived) {
  constexpr double kWay = 300, kSeconds = 0.5, kApart = 30;
  base::Join join(life, "cards", std::move(arrived));
  for (std::size_t i = 0; i < cards.size(); ++i) {
    Card card = cards[i];
    card->setVisible(false);
    core::Util::callFunctionDelay(life, kApart * double((i + 1) / 2), [=, landed = join.part("card")] {
      double place = card->x();
      card->setVisible(true);
      card->setX(place + kWay);
      platform::Tween::to(
          card.get(), kSeconds, {{platform::prop::x, place}}, platform::ease::backOut,
          {.life = life, .completed = [landed] { landed(true); }});
    });
  }
  join.go();
}

void shakeLock(platform::DisplayObject& lock) {
  input::DisplayUtil::shakeObj(&lock, {.times = 18, .amp = 8, .regular = true, .y = false});
}

void switchButtons(platform::DisplayObject& buttons, bool able) {
  constexpr double kPale = 0.45, kSeconds = 0.3;
  buttons.setTouchable(able);
  platform::Tween::to(&buttons, kSeconds, {{platform::prop::alpha, able ? 1 : kPale}});
}

}  // namespace menu
