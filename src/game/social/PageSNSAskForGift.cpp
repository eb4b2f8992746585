/*
 * The page where the player opens gifts, trades them for energy and asks friends for more. The
 * upper part depends only on the number of gifts and follows its event. The rest depends on
 * whether there is a network for friends: with one, a button either logs in or asks, and without
 * one, a picture and another text take its place.
 */
#include "game/social/PageSNSAskForGift.h"

#include "engine/core/GlobalEventManager.h"
#include "engine/forms/SimpleTipsManager.h"
#include "engine/forms/Toast.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "game/effects/FlyItem.h"
#include "game/social/Networks.h"
#include "rules/profile/Items.h"
#include "rules/rewards/Grant.h"
#include "rules/tables/ItemPropertyManager.h"

namespace social {

using profile::Items, profile::Player;
using texts::Text;

// Awards from 0 on are items. Below 0, -1 is the elixir, and any other number is CP.
static std::string nameOf(int award) {
  if (award < 0) return award == -1 ? Text::TEXT_ELIXIR_NAME : Text::TEXT_CP_NAME;
  return tables::itemName(award);
}

static std::string listContents() {
  // Gifts whose item has no name are left out of the list.
  std::string words = Text::TEXT_GIFT_TIPS_CONTENT_START;
  for (const Items::GiftInfo& gift : Items::SOCIAL_PLATFORM_GIFT_INFOS)
    if (std::string name = nameOf(gift.award); !name.empty()) words += rewards::textOf(name, gift.count);
  return words + Text::TEXT_GIFT_TIPS_CONTENT_END;
}

void PageSNSAskForGift::openGift() {
  const auto gift = Items::openGift();
  // Without a gift to open, nothing happens and no message appears.
  if (!gift) return;
  const auto& [award, count, weight] = *gift;
  if (award < 0) {
    forms::toast(award == -1 ? Text::TEXT_SOCIAL_PLATFORM_GIFT_ELIXIR_TIPS : Text::TEXT_SOCIAL_PLATFORM_GIFT_CP_TIPS);
  } else if (std::string name = nameOf(award); !name.empty()) {
    forms::toast(texts::fill(Text::TEXT_SOCIAL_PLATFORM_GIFT_ITEM_TIPS, {{"[%name%]", name}, {"[%count%]", count}}));
  }
  // The elixir, -1, thus has icon 1, and item 5 has icon 7. This also runs for an item without a
  // name, which gets no message.
  effects::flyGain(award + 2, count, true);  // an icon's number is that of the award plus 2
}

void PageSNSAskForGift::exchangeGift() {
  // With `true`, the gift is turned into energy; a false result is reported as energy being full
  // already.
  if (!Items::openGift(true)) return forms::toast(Text::TEXT_ENERGY_ALREADY_FULL);
  forms::toast(Text::TEXT_EXCHANGE_GIFT_TO_ENERGY);
  effects::flyGain(effects::FlyItem::Hearts, 1, true);
}

void PageSNSAskForGift::onCreate() {
  constexpr int kTipWidth = 600, kTipHeight = 200;
  View::onCreate();
  drawing_.picture(*this, "FormFacebookBack");
  drawing_.picture(*this, "GiftRowBack");
  drawing_.picture(*this, "TopicAskForGifts");
  forms::SimpleTipsManager::registerDisplayObjTips(
      drawing_.picture(*this, "IconGiftBig").get(), Text::TEXT_GIFT_TIPS_TITLE, listContents(), kTipWidth, kTipHeight);
  addGifts();
  if (friendNetwork_) {
    drawing_.field(*this, "description", Text::TEXT_SOCIAL_PLATFORM_GIFT_DESCIPTION);
    addNetwork();
  } else {
    resources::Drawing alone = drawing_.in("alone");
    alone.field(*this, "description", Text::TEXT_GIFTS_ALONE_DESCRIPTION);
    // The picture is mere decoration, so it must not catch touches.
    alone.picture(*this, "GiftParty")->setTouchable(false);
  }
  bind(drawing_.picture(*this, "BtnClose"), close_);
}

void PageSNSAskForGift::addGifts() {
  count_ = drawing_.field(*this, "count");
  open_ = drawing_.group(*this, {"BtnOpenGift", "BtnOpenGift_Zi"});
  exchange_ = drawing_.group(*this, {"BtnExchange/BtnOpenGift", "BtnExchangeEnergy_Zi"});
  exchange_->name = "BtnExchange";
  auto heart = base::make<media::Bitmap>(resources::HudMenuMainResourceManager.picture("IconEnergy"));
  drawing_.put(*exchange_, heart, "IconEnergy");
  heart->setWidth(drawing_.at("IconEnergy").box.width);
  // Copying the scale keeps the proportions: an icon of 100 by 80 in a box 50 wide is scaled by
  // 0.5 and becomes 50 by 40.
  heart->setScaleY(heart->scaleX());
  bind(open_, [this] { openGift(); });
  bind(exchange_, [this] { exchangeGift(); });
  core::GlobalEventManager::add(
      this, Player::EVENT_PLAYER_GIFTS_CHANGED, base::handler(this, &PageSNSAskForGift::setGiftState));
  // The event only reports changes, so the first state is set here.
  setGiftState();
}

void PageSNSAskForGift::setGiftState() {
  int gifts = Player::gifts();
  count_->setText("x " + std::to_string(gifts));
  // Both buttons use up a gift, so both are off at zero.
  for (const auto& button : {open_, exchange_}) media::VexelUtil::enable(*button, gifts > 0);
}

void PageSNSAskForGift::addNetwork() {
  auto button = drawing_.group(*this, {"bg_connect_ask_btn"});
  auto icon = base::make<media::Bitmap>(getSnsBigIcon(network_));
  drawing_.put(*button, icon, "network");
  icon->setWidth(drawing_.at("network").box.width);
  icon->setScaleY(icon->scaleX());
  ask_ = drawing_.picture(*button, "BtnAskFriends");
  connect_ = drawing_.in("connect").picture(*button, "BtnConnect");
  logout_ = drawing_.group(*this, {"logout/BtnLogout", "logout/BtnLogout_Zi"});
  // A login or logout can end after the page has closed, and the callback must not touch the page
  // then.
  auto changed = base::ifAlive(scope_, [this] { setLoginState(); });
  // One button serves both purposes. The state is read at each tap, so it needs no new binding
  // after a login.
  bind(button, [this, changed] {
    if (isLoggedIn()) return friendNetwork_->showRequestToFriendsForGift();
    friendNetwork_->login(changed);
  });
  bind(logout_, [this, changed] { friendNetwork_->logout(changed); });
  // Must come last, since it uses the three pictures made above.
  setLoginState();
}

void PageSNSAskForGift::setLoginState() {
  // The pictures for asking and connecting belong to the same button, so exactly one of them is
  // shown.
  ask_->setVisible(isLoggedIn());
  connect_->setVisible(!isLoggedIn());
  logout_->setVisible(isLoggedIn());
}

}  // namespace social
