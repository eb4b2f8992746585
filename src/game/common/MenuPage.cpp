#include "game/common/MenuPage.h"

#include "engine/forms/Input.h"

namespace common {

void MenuPage::setButtons(Buttons buttons) {
  buttons_ = buttons;
  if (buttonsChanged) buttonsChanged();
}

void MenuPage::tweenToDisappear(std::function<void()> gone) {
  platform::Tween::to(
      this, 0.5, {{platform::prop::alpha, 0}}, platform::ease::quadOut,
      {.life = scope_, .completed = [hold = forms::InputHold::take(), gone = std::move(gone)] {
         hold.release();
         gone();
       }});
}

base::Ref<media::Sprite> MenuPage::addTab(
    const resources::Drawing& drawing, const char* place, const char* icon, const char* word,
    std::function<void()> tapped) {
  auto tab = drawing.of(place).group(*this, {"BtnSystemBack", icon, word});
  tab->name = place;
  bind(tab, std::move(tapped));
  return tab;
}

void MenuPage::setButtonFilter(platform::Container& tab, bool isOpen) { media::VexelUtil::setLit(tab, isOpen); }

}  // namespace common
