#include "rules/profile/EnergyManager.h"

#include <algorithm>

#include "engine/core/GlobalEventManager.h"
#include "engine/texts/Text.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/Codes.h"
#include "rules/profile/Player.h"
#include "rules/profile/Shown.h"

namespace profile {

using core::GlobalEventManager;
using platform::Store;
using texts::Text;

Shown& shown() {
  static Shown screens;
  return screens;
}

EnergyManager& EnergyManager::getInstance() {
  static EnergyManager manager;
  return manager;
}

int EnergyManager::getEnergyPoints() const { return int(Player::getPVPActionPoints()); }

void EnergyManager::store(int points) {
  Player::setPVPActionPoints(points);
  if (points >= PVP_ACTION_POINTS_MAX_CHANGE) stopCountDown();
  GlobalEventManager::dispatchEvent(SYNC_ENERGY_COUNT_CHANGED, points);
}

void EnergyManager::startCountDown(int seconds) {
  timeRemain_ = seconds;
  timer_.start();
}

void EnergyManager::stopCountDown() {
  timer_.stop();
  timeRemain_ = 0;
  GlobalEventManager::dispatchEvent(SYNC_ENERGY_COUNT_DOWN_OVER);
}

void EnergyManager::init() {
  recycle();
  timer_.fired().add({base::Scope::program(), [this] { tick(); }});
  int points = getEnergyPoints();
  if (!Player::exists() || points >= PVP_ACTION_POINTS_MAX_CHANGE) return;
  std::int64_t now = Calendar::getServerTime(), passed = now - Player::getPVPActionPointsChangeTime();
  if (passed < 0) {  // the clock was wrong then, or is now: the period begins anew
    Player::setPVPActionPointsChangeTime(now);
    passed = 0;
  }
  std::int64_t gained = passed / PVP_ACTION_POINTS_CHANGE_INTERVAL, into = passed % PVP_ACTION_POINTS_CHANGE_INTERVAL;
  Store::Together together;
  bool full = points + gained >= PVP_ACTION_POINTS_MAX_CHANGE;
  if (gained > 0) {
    Player::setPVPActionPointsChangeTime(full ? now : now - into);
    store(int(std::min<std::int64_t>(points + gained, PVP_ACTION_POINTS_MAX_CHANGE)));
  }
  if (!full) startCountDown(PVP_ACTION_POINTS_CHANGE_INTERVAL - int(into));
}

void EnergyManager::tick() {
  --timeRemain_;
  GlobalEventManager::dispatchEvent(SYNC_ENERGY_RECOVER_TIME_COUNT_DOWN, timeRemain_);
  if (timeRemain_ >= 0) return;
  Store::Together together;
  timeRemain_ = PVP_ACTION_POINTS_CHANGE_INTERVAL;
  Player::setPVPActionPointsChangeTime(Calendar::getServerTime());
  if (getEnergyPoints() < PVP_ACTION_POINTS_MAX) store(getEnergyPoints() + 1);
}

bool EnergyManager::addEnergyPoints(int count, bool ignoreLimit) {
  int points = getEnergyPoints();
  if (!ignoreLimit && points >= PVP_ACTION_POINTS_MAX) return false;
  points += count;
  store(ignoreLimit ? points : std::min(points, PVP_ACTION_POINTS_MAX));
  return true;
}

bool EnergyManager::reduceEnergyPoints(int count) {
  int points = getEnergyPoints();
  if (points < count) return false;
  Store::Together together;
  Player::setPVPActionPoints(points - count);
  if (points - count < PVP_ACTION_POINTS_MAX_CHANGE && !isTiming()) {
    Player::setPVPActionPointsChangeTime(Calendar::getServerTime());
    startCountDown(PVP_ACTION_POINTS_CHANGE_INTERVAL);
  }
  GlobalEventManager::dispatchEvent(SYNC_ENERGY_COUNT_CHANGED, points - count);
  return true;
}

void EnergyManager::useBottle() {
  if (Player::getItemCount(ItemConst::ITEM_ID_ENERGY_BOTTLE) == 0) return;  // used since it was asked for
  Store::Together together;
  if (!addEnergyPoints(ItemConst::ITEM_ENERGY_BOTTLE_RECOVER_POINTS))
    shown().toast(Text::TEXT_ENERGY_ALREADY_FULL);
  else
    Player::useItem(ItemConst::ITEM_ID_ENERGY_BOTTLE);
}

void EnergyManager::buyBottle(std::function<void()> confirmed, std::function<void()> cancelled) {
  GlobalEventManager::dispatchEvent(kDragControl, false);
  constexpr int kPrice = ItemConst::ITEM_PRICE_ENERGY_BOTTLE;
  shown().ask(
      texts::fill(Text::TEXT_ASK_TO_USE_ELIXIR_BUY_ENERGY_BOTTLE, {{"[%count%]", kPrice}}),
      [this, confirmed] {
        GlobalEventManager::dispatchEvent(kDragControl, true);
        if (Player::diamond() < kPrice) {
          shown().toast(Text::TEXT_DIAMOND_NOT_ENOUGH);
          return;
        }
        Store::Together together;
        Player::payDiamonds(
            kPrice, StatisConst::ELIXIR_CONSUME_TYPE_BUY_ENERGY_DIRECTLY, ItemConst::ITEM_ID_ENERGY_BOTTLE);
        Player::addItem(ItemConst::ITEM_ID_ENERGY_BOTTLE, 1);
        useBottle();
        if (confirmed) confirmed();
      },
      [cancelled] {
        GlobalEventManager::dispatchEvent(kDragControl, true);
        if (cancelled) cancelled();
      });
}

void EnergyManager::useEnergyBottleWithConfirmBottleCount() {
  if (getEnergyPoints() >= PVP_ACTION_POINTS_MAX) {
    shown().toast(Text::TEXT_ENERGY_ALREADY_FULL);
  } else if (Player::getItemCount(ItemConst::ITEM_ID_ENERGY_BOTTLE) == 0) {
    buyBottle({}, {});
  } else {
    GlobalEventManager::dispatchEvent(kDragControl, false);
    auto answered = [this](bool yes) {
      if (yes) useBottle();
      GlobalEventManager::dispatchEvent(kDragControl, true);
    };
    shown().ask(
        Text::TEXT_ASK_TO_USE_ENERGY_BOTTLE, [=] { answered(true); }, [=] { answered(false); });
  }
}

void EnergyManager::insufficientEnergyHandler(std::function<void()> confirmed, std::function<void()> cancelled) {
  shown().toast(Text::TEXT_ENERGY_NOT_ENOUGH);
  int bottles = Player::getItemCount(ItemConst::ITEM_ID_ENERGY_BOTTLE);
  if (bottles == 0) return buyBottle(std::move(confirmed), std::move(cancelled));
  shown().ask(
      texts::fill(Text::TEXT_TELL_USER_ENERGY_BOTTLE_REMAIN, {{"[%count%]", bottles}}) +
          Text::TEXT_ASK_TO_USE_ENERGY_BOTTLE,
      [this, confirmed] {
        useBottle();
        if (confirmed) confirmed();
      },
      [cancelled] {
        if (cancelled) cancelled();
      });
}

void EnergyManager::recycle() {
  timer_.stop();
  timer_.fired().clear();
  timeRemain_ = 0;
}

}  // namespace profile
