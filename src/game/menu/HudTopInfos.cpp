/*
 * Builds the menu's upper bar from a drawing, and keeps its counters current through global
 * events. `onCreate` adds the parts, and a `Group` pairs a sprite in `buttons_` with the drawing
 * that places its contents. `show` switches between diamonds and hearts, and then `showBonus`
 * derives the state of the recharge button from that. `show` needs the groups, so it may only be
 * called after `onCreate`.
 */
#include "game/menu/HudTopInfos.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/TimeUtil.h"
#include "engine/media/FontManager.h"
#include "engine/resources/BasicUIResourceManager.h"
#include "engine/resources/ScreenAtlases.h"
#include "game/menu/HudMenuMain.h"
#include "game/menu/HudNetworkBtn.h"
#include "game/menu/Mascots.h"
#include "game/shop/FormFirstRechargeAwards.h"
#include "game/shop/FormShop.h"
#include "game/social/FormGifts.h"
#include "game/social/FormInviteDescription.h"
#include "game/social/Networks.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Statistics.h"
#include "rules/shop/StoreManager.h"
#include "rules/tables/PromotionDataManager.h"

namespace menu {

using common::Counter, config::ConfigDynamic;
using core::GlobalEventManager;
using media::VexelUtil::put;
using profile::EnergyManager, profile::Player;
using shop::FormShop;

namespace {

enum ButtonLog { kAddGold = 3001, kAddHearts = 3002, kAddDiamonds = 3003 };

}  // namespace

HudTopInfos::HudTopInfos(HudMenuMain& menu)
    : menu_(menu), drawing_(resources::HudMenuMainResourceManager, "HudMenuMain-hub") {}

void HudTopInfos::onCreate() {
  View::onCreate();
  drawing_.picture(*this, "VelbrooksClinic")->setTouchable(false);
  if (ConfigDynamic::IS_HUD_MENU_GUIDE_OPEN) drawing_.picture(*this, "DaoHangTiao")->setTouchable(false);
  buttons_ = put(*this, base::make<media::Sprite>());
  Group gold = addGroup();
  addButton(gold, "IconCPPlus", kAddGold, [this] { menu_.open(scenes::Page::Shop, FormShop::kGoldGoods); });
  addMoney(gold, "gold", Player::EVENT_PLAYER_GOLD_CHANGED, Player::gold);
  addDiamonds();
  addHearts();
  put(*this, base::make<HudDailyAwardsMovie>());
  put(*this, base::make<HudMailBtn>(drawing_));
  invitations_ = put(*this, base::make<HudInviteFriendsHandler>(drawing_.in("talk")));
  // The event may come without a counter. Then the bar shows the one that the menu has at that
  // moment.
  auto request = [this](std::optional<Counter> wanted) { show(wanted.value_or(menu_.counter())); };
  GlobalEventManager::add(this, common::EVENT_HUD_RES_BTNS_STATUS, {scope_, request});
  if (social::canSeeFriends()) addFriends();
}

// This reaches only what lies in `buttons_`: the groups, the gift button and the network buttons.
// The present, the mail button, the invitations and the recharge button are children of the bar
// itself, so they aren't switched here.
void HudTopInfos::setBtnMouse(bool enabled) { enableButtons(*buttons_, enabled); }

void HudTopInfos::addFriends() {
  if (ConfigDynamic::IS_HUD_MENU_INVITE_FRIENDS_OPEN)
    bind(drawing_.picture(*this, "btn_invite_friends"), [] { social::FormInviteDescription::show(); });
  if (ConfigDynamic::DISPLAY_GIFT_BTN_IN_HUD) {
    auto gifts = base::make<media::Bitmap>(
        resources::BasicUIResourceManager::getIconSNSTexture(ConfigDynamic::SNS_FRAME_ICON_GIFT_INDEX));
    drawing_.put(*buttons_, gifts, "gift");
    // No network is chosen here, while a network's own button passes its network to the form.
    bind(gifts, [] { social::FormGifts::getInstance({}); });
  }
  addNetworks();
}

void HudTopInfos::addNetworks() {
  constexpr std::size_t kMaxButtons = 3;
  constexpr double kDistance = 66;
  const base::Rect& box = drawing_.at("networks").box;
  // The drawing marks where the first photo belongs, not its button. The photo lies at (4, 3)
  // within the button, so the button starts that much further to the left and up. If the box is at
  // x = 100, the buttons are at 96, 162 and 228.
  base::Point first{box.x - HudNetworkBtn::kPhotoPosition.x, box.y - HudNetworkBtn::kPhotoPosition.y};
  auto networks = social::offeredNetworks();
  // Networks after the third get no button.
  for (std::size_t i = 0; i < std::min(networks.size(), kMaxButtons); ++i)
    put(*buttons_, base::make<HudNetworkBtn>(networks[i]), {first.x + kDistance * double(i), first.y});
}

// Each group has its own sprite, so that `show` can hide the icon, the digits and the button
// together.
HudTopInfos::Group HudTopInfos::addGroup(const char* state) {
  return {put(*buttons_, base::make<media::Sprite>()), drawing_.in(state)};
}

void HudTopInfos::addButton(const Group& group, const char* picture, int log, std::function<void()> press) {
  bind(group.drawing.picture(*group.view, picture), [log, press = std::move(press)] {
    press();
    logButton(log);
  });
}

// Size, font, color and alignment come from the place with this name in the drawing, so that's
// where to change the look. The digits don't take touches.
base::Ref<media::TextFieldDigit> HudTopInfos::addDigits(const Group& group, const char* name) {
  const resources::Place& place = group.drawing.at(name);
  auto digits = base::make<media::TextFieldDigit>(
      place.box.width, place.box.height, "0", media::FontManager::byKey(place.font), place.fontSize, place.color);
  digits->setAlign(place.align);
  digits->setShrink(true);
  digits->setTouchable(false);
  group.drawing.put(*group.view, digits, name);
  return digits;
}

// Adds a counter for gold or diamonds. It starts at 0, and always runs to the new value.
base::Ref<media::TextFieldDigit> HudTopInfos::addMoney(
    const Group& group, const char* name, core::Event<> changed, int (*value)()) {
  auto field = addDigits(group, name);
  auto digits = field.get();
  // Reads the value when the event arrives, and counts from whatever the field shows then. If the
  // value changes again during the second that this takes, the new tween replaces the old one.
  auto animate = [=, this] {
    platform::Tween::to(
        digits, 1, {{media::prop::count, double(value())}}, platform::ease::quadOut,
        {.life = scope_, .replaceAll = true});
    // `bonus_` is still null when `addMoney` calls this for the first time, for gold as well as
    // for diamonds. `showBonus` would fail then.
    if (bonus_) showBonus();
  };
  GlobalEventManager::add(this, changed, {scope_, animate});
  animate();
  return field;
}

// If the game has no store, diamonds can't be bought, so their icon isn't a button.
void HudTopInfos::addDiamonds() {
  Group group = addGroup("diamonds");
  diamonds_ = group.view;
  if (shop::StoreManager::isOpen())
    addButton(group, "IconElixirPlus", kAddDiamonds, [this] { menu_.buyDiamonds(); });
  else
    group.drawing.picture(*group.view, "IconElixir");
  diamondCount_ = addMoney(group, "diamonds", Player::EVENT_PLAYER_DIAMOND_CHANGED, Player::diamond);
  // Must be set after `diamonds_` and `diamondCount_`. `showBonus` uses all three, and `addMoney`
  // only checks this one before calling it.
  bonus_ = group.drawing.picture(*this, "BtnFirstRecharge");
  bind(bonus_, [this] {
    // The bonus may have been claimed in the form. In that case the button disappears and the
    // number gets its full width back.
    auto closed = base::ifAlive(scope_, [this] { showBonus(); });
    shop::FormFirstRechargeAwards::show(closed);
  });
}

// While the promotion for the first purchase of diamonds runs, shows its button until the player has claimed the bonus.
// Without a store, the button only appears if the player has bought diamonds before. The field with the number of
// diamonds becomes narrower to make room for it.
void HudTopInfos::showBonus() {
  using profile::Statistics;
  bool due = (shop::StoreManager::isOpen() || Statistics::getElixirRechargeTotalTimes() > 0) &&
             Statistics::getFirstRechargeCountsStatis() == 0 &&
             tables::PromotionDataManager::getFirstRechargeActivityData(profile::Calendar::getServerTime());
  // The button is a child of the bar and not of the diamonds' group, so hiding the group wouldn't
  // hide it.
  bonus_->setVisible(diamonds_->visible() && due);
  const base::Rect& box = drawing_.in("diamonds").at("diamonds").box;
  // The field ends where the button begins: with the field at x = 300 and the button at 380, it is
  // 80 wide. The full width is read from the drawing each time, so repeated calls don't shrink the
  // field further.
  diamondCount_->setBox(bonus_->visible() ? bonus_->x() - box.x : box.width, box.height);
}

void HudTopInfos::addHearts() {
  Group group = addGroup("energy");
  hearts_ = group.view;
  addButton(group, "IconEnergyPlus", kAddHearts, [this] { menu_.open(scenes::Page::Shop, FormShop::kHeartGoods); });
  auto points = addDigits(group, "energy");
  // Hearts appear with their current number at once, while gold and diamonds count up from 0.
  points->setCount(EnergyManager::getInstance().getEnergyPoints());
  timer_ = group.drawing.field(*group.view, "timer");
  showTimer();
  using Bus = GlobalEventManager;
  Bus::add(this, EnergyManager::SYNC_ENERGY_COUNT_CHANGED, {scope_, [=](int count) { points->setCount(count); }});
  Bus::add(this, EnergyManager::SYNC_ENERGY_RECOVER_TIME_COUNT_DOWN, base::handler(this, &HudTopInfos::showTimer));
  Bus::add(this, EnergyManager::SYNC_ENERGY_COUNT_DOWN_OVER, base::handler(this, &HudTopInfos::showTimer));
}

// Serves both the ticks of the countdown and its end, so it asks the manager for the state instead
// of relying on the event. When no heart is being timed, the field is hidden.
void HudTopInfos::showTimer() {
  const auto& energy = EnergyManager::getInstance();
  timer_->setVisible(energy.isTiming());
  timer_->setText(core::TimeUtil::formatSecondString(energy.timeRemain()));
}

void HudTopInfos::show(Counter counter) {
  diamonds_->setVisible(counter == Counter::Diamonds);
  hearts_->setVisible(counter == Counter::Hearts);
  // Must come last, because it reads whether the diamonds are visible.
  showBonus();
}

void HudTopInfos::tweenBtnInviteGiftToAppear() { invitations_->tweenToAppear(); }

}  // namespace menu
