#include "game/menu/HudTopInfos.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/TimeUtil.h"
#include "engine/media/FontManager.h"
#include "engine/resources/BasicUIResourceManager.h"
#include "engine/resources/ScreenAtlases.h"
#include "game/menu/HudMenuMain.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Statistics.h"
#include "rules/shop/StoreManager.h"
#include "rules/tables/PromotionDataManager.h"

namespace menu {

using config::ConfigDynamic;
using core::GlobalEventManager;
using media::VexelUtil::put;
using profile::EnergyManager, profile::Player;

namespace {

enum Goods { kDiamondGoods = 1, kEnergyGoods = 9, kGoldGoods = 22 };  // where the shop opens
enum Log { kAddGold = 3001, kAddEnergy = 3002, kAddDiamonds = 3003 };

// An offer shows once it can be taken.
bool isFirstRechargeDue() {
  return profile::Statistics::getElixirRechargeTotalTimes() > 0 &&
         tables::PromotionDataManager::getFirstRechargeActivityData(profile::Calendar::getServerTime());
}

}  // namespace

HudTopInfos::HudTopInfos(HudMenuMain& menu)
    : menu_(menu), drawing_(resources::HudMenuMainResourceManager, "HudMenuMain-hub") {}

void HudTopInfos::onCreate() {
  View::onCreate();
  drawing_.picture(*this, "VelbrooksClinic")->setTouchable(false);
  if (ConfigDynamic::IS_HUD_MENU_GUIDE_OPEN) drawing_.picture(*this, "DaoHangTiao")->setTouchable(false);
  buttons_ = put(*this, base::make<media::Sprite>());
  if (ConfigDynamic::DISPLAY_GIFT_BTN_IN_HUD &&
      (Player::onlineUserData || !ConfigDynamic::INVISIBLE_SNS_BTNS_WHEN_GUEST)) {
    auto gift = base::make<media::Bitmap>(
        resources::BasicUIResourceManager::getIconSNSTexture(ConfigDynamic::SNS_FRAME_ICON_GIFT_INDEX));
    drawing_.put(*buttons_, gift, "gift");
    bind(gift, comingSoon);
  }
  Group gold = addGroup();
  addShopButton(gold, "IconCPPlus", kGoldGoods, kAddGold);
  addMoney(gold, "gold", Player::EVENT_PLAYER_GOLD_CHANGED, Player::gold);
  addDiamonds();
  addEnergy();
}

HudTopInfos::Group HudTopInfos::addGroup(const char* state) {
  return {put(*buttons_, base::make<media::Sprite>()), drawing_.in(state)};
}

void HudTopInfos::addShopButton(const Group& group, const char* picture, int goods, int log) {
  bind(group.drawing.picture(*group.view, picture), [=, this] {
    menu_.open(scenes::Page::Shop, goods);
    logButton(log);
  });
}

base::Ref<media::TextFieldDigit> HudTopInfos::addDigits(const Group& group, const char* name) {
  const resources::Place& place = group.drawing.at(name);
  auto digits = base::make<media::TextFieldDigit>(
      place.box.width, place.box.height, "0", media::FontManager::byKey(place.font), place.fontSize, place.colour);
  digits->setAlign(place.align);
  digits->setTouchable(false);
  group.drawing.put(*group.view, digits, name);
  return digits;
}

// Runs from what it shows to what there is.
void HudTopInfos::addMoney(const Group& group, const char* name, core::Event changed, int (*value)()) {
  auto run = [this, value, digits = addDigits(group, name).get()] {
    platform::Tween::to(
        digits, 1, {{media::prop::count, double(value())}}, platform::ease::quadOut,
        {.life = scope_, .replaceAll = true});
  };
  GlobalEventManager::add(this, changed, {scope_, run});
  run();
}

// Without a store diamonds can't be bought, and only stand there.
void HudTopInfos::addDiamonds() {
  Group group = addGroup("diamonds");
  diamonds_ = group.view;
  if (shop::StoreManager::isOpen())
    addShopButton(group, "IconElixirPlus", kDiamondGoods, kAddDiamonds);
  else
    group.drawing.picture(*group.view, "IconElixir");
  addMoney(group, "diamonds", Player::EVENT_PLAYER_DIAMOND_CHANGED, Player::diamond);
  if (!isFirstRechargeDue()) return;
  bonus_ = group.drawing.picture(*group.view, "BtnFirstRecharge");
  bind(bonus_, comingSoon);
}

void HudTopInfos::addEnergy() {
  Group group = addGroup("energy");
  energy_ = group.view;
  addShopButton(group, "IconEnergyPlus", kEnergyGoods, kAddEnergy);
  auto points = addDigits(group, "energy");
  points->setCount(EnergyManager::getInstance().getEnergyPoints());
  timer_ = group.drawing.field(*group.view, "timer");
  showTimer();
  GlobalEventManager::add(this, EnergyManager::SYNC_ENERGY_COUNT_CHANGED, {scope_, [=](const base::Value& count) {
                                                                             points->setCount(double(count.integer()));
                                                                           }});
  for (core::Event event :
       {EnergyManager::SYNC_ENERGY_RECOVER_TIME_COUNT_DOWN, EnergyManager::SYNC_ENERGY_COUNT_DOWN_OVER})
    GlobalEventManager::add(this, event, base::handler(this, &HudTopInfos::showTimer));
}

void HudTopInfos::showTimer() {
  const auto& energy = EnergyManager::getInstance();
  timer_->setVisible(energy.isTiming());
  timer_->setText(core::TimeUtil::formatSecondString(energy.timeRemain()));
}

void HudTopInfos::show(Right counter, bool bonus) {
  diamonds_->setVisible(counter == Diamonds);
  energy_->setVisible(counter == Energy);
  if (bonus_) bonus_->setVisible(bonus);
}

}  // namespace menu
