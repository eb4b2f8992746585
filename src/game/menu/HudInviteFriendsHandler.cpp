/*
 * Keeps the invitation button hidden until the menu is visible and an award is waiting, whichever
 * comes last, and then lets it pop up.
 */
#include "game/menu/HudInviteFriendsHandler.h"

#include "engine/core/GlobalEventManager.h"
#include "game/social/FormGainInviteGift.h"

namespace menu {

using social::InviteCodeManager;

void HudInviteFriendsHandler::onCreate() {
  View::onCreate();
  button_ = drawing_.group(*this, {"bg_btn_invite", "btn_invite"});
  button_->setVisible(false);
  media::VexelUtil::pivotInMiddle(*button_);
  bind(button_, [] { social::FormGainInviteGift::show(); });
  // Awards that arrive before the menu is visible are left to the menu's own call of
  // `tweenToAppear`.
  auto appear = [this] {
    if (isMenuVisible_) tweenToAppear();
  };
  core::GlobalEventManager::add(this, InviteCodeManager::SYNC_AWARDS_CHANGED, {scope_, appear});
}

void HudInviteFriendsHandler::tweenToAppear() {
  isMenuVisible_ = true;
  // The first check keeps later changes of the awards from restarting the animation.
  if (button_->visible() || !InviteCodeManager::isInviteOrRegisterAwardExist()) return;
  button_->setVisible(true);
  button_->setScale(0);
  platform::Tween::to(button_.get(), 0.25, {{platform::prop::scale, 1}}, platform::ease::backOut, {.life = scope_});
}

}  // namespace menu
