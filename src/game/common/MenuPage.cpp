#include "game/common/MenuPage.h"

#include "engine/forms/Input.h"

namespace common {

void MenuPage::tweenToDisappear(std::function<void()> gone) {
  platform::Tween::to(
      this, 0.5, {{platform::prop::alpha, 0}}, platform::ease::quadOut,
      {.life = scope_, .completed = [hold = forms::InputHold::take(), gone = std::move(gone)] {
         hold.release();
         gone();
       }});
}

}  // namespace common
