/*
 * Holds what the pages of the menu share: the check that locks a page, the state of the menu's
 * buttons, the fade-out and the tabs. A page reports a change of its buttons through the
 * `buttonsChanged` callback.
 */
#include "game/common/MenuPage.h"

#include "engine/forms/Input.h"
#include "engine/texts/Text.h"
#include "rules/profile/Progress.h"

namespace common {

std::string whyLocked(scenes::Page page) {
  using profile::Progress, texts::Text;
  if (page == scenes::Page::Versus) {
    // The account is checked first, so a player who lacks both an account and the progress gets
    // this message.
    if (!profile::Player::account()) return Text::TEXT_PVP_FORM_LOGIN_ENTER_ONLINE_USER_LIMIT;
    if (!Progress::isReachedInAnyMode(0, 1)) return Text::TEXT_PVP_FORM_LOGIN_ENTER_NEW_PLAYER_FORBBIDEN;
  }
  if (page == scenes::Page::Challenges && !Progress::isReachedInAnyMode(0, 10)) return Text::TEXT_VS_CHALLENGE_NOT_OPEN;
  return "";
}

void MenuPage::setButtons(Buttons buttons) {
  buttons_ = buttons;
  // Called after the new value is stored, so that the listener can read it with `buttons()`.
  if (buttonsChanged) buttonsChanged();
}

void MenuPage::tweenToDisappear(std::function<void()> gone) {
  // The completion callback owns the hold on input, and releases it before `gone` runs, so that
  // whatever `gone` opens doesn't start under this hold.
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
