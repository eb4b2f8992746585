/*
 * Holds the menu's shared card animation, the fading of buttons and the test for the guided first
 * battle.
 */
#include "game/menu/Cards.h"

#include "base/Join.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/Util.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Progress.h"

namespace menu {

void slideIn(const base::Life& life, const std::vector<Card>& cards, std::function<void()> arrived) {
  constexpr double kDistance = 300, kSeconds = 0.5, kDelayMs = 30;
  base::Join join(life, "cards", std::move(arrived));
  for (std::size_t i = 0; i < cards.size(); ++i) {
    Card card = cards[i];
    card->setVisible(false);
    // The division staggers the cards: card 0 starts at 0 ms, cards 1 and 2 at 30 ms, cards 3 and
    // 4 at 60 ms. `join.part` is evaluated here in the loop, not after the delay, so all parts
    // exist before `join.go()`.
    core::Util::callFunctionDelay(life, kDelayMs * double((i + 1) / 2), [=, landed = join.part("card")] {
      // The card's place in the layout is its target, so it is read before the card is moved
      // aside. Until then the card is hidden, or it would be seen at rest before it slides in.
      double restX = card->x();
      card->setVisible(true);
      card->setX(restX + kDistance);
      platform::Tween::to(
          card.get(), kSeconds, {{platform::prop::x, restX}}, platform::ease::backOut,
          {.life = life, .completed = [landed] { landed(true); }});
    });
  }
  join.go();
}

void enableButtons(platform::DisplayObject& buttons, bool enabled) {
  constexpr double kDisabledAlpha = 0.45, kSeconds = 0.3;
  // Taps are switched at once, without waiting for the fade.
  buttons.setTouchable(enabled);
  platform::Tween::to(&buttons, kSeconds, {{platform::prop::alpha, enabled ? 1 : kDisabledAlpha}});
}

bool isLedToFirstBattle() {
  return config::ConfigDynamic::IS_NEWER_GUIDE_OPEN && !profile::Progress::isReachedInAnyMode(0, 1) &&
         profile::EnergyManager::getInstance().getEnergyPoints() > 0;
}

}  // namespace menu
