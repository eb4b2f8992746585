/*
 * Recovers hearts over time, and adds or takes them when the player uses them. The versus record
 * has the number of hearts and the start of the current period, and what has recovered is
 * calculated from that start, not by counting ticks. `init` starts the timer, whose `tick` sends
 * the countdown and adds hearts that are due. Each change of the number goes through `setPoints`,
 * which also sends the events.
 */
#include "rules/profile/EnergyManager.h"

#include <algorithm>

#include "base/Numbers.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/Codes.h"
#include "rules/profile/Items.h"
#include "rules/profile/Versus.h"
#include "rules/tables/ShopDataManager.h"

namespace profile {

using platform::Store;

EnergyManager& EnergyManager::getInstance() {
  static EnergyManager manager;
  return manager;
}

int EnergyManager::getEnergyPoints() const { return std::max(0, Versus::getPVPActionPoints()); }
bool EnergyManager::isTiming() const { return Player::exists() && getEnergyPoints() < PVP_ACTION_POINTS_MAX_CHANGE; }
int EnergyManager::timeRemain() const {
  if (!isTiming()) return 0;
  return int(Versus::getPVPActionPointsChangeTime() + PVP_ACTION_POINTS_CHANGE_INTERVAL - Calendar::getServerTime());
}

void EnergyManager::init() {
  // `init` can run again without a `recycle` by the caller. Without this, `tick` would be
  // registered twice.
  recycle();
  timer_.fired().add({base::Scope::program(), [this] { tick(); }});
  timer_.start();
  addOwedHeart();
  addRecoveredHearts();
}

void EnergyManager::tick() {
  if (!isTiming()) return;
  Player::send(SYNC_ENERGY_RECOVER_TIME_COUNT_DOWN, timeRemain());
  addRecoveredHearts();
}

// Adds all hearts that have recovered since the last call, even if the device was asleep in between.
void EnergyManager::addRecoveredHearts() {
  if (!isTiming()) return;
  Player::MinorChange change;
  // For example, if 4000 seconds have passed, 2 hearts are gained and 400 seconds of the next
  // period have elapsed. The new start is 400 seconds ago, so that this time isn't lost.
  std::int64_t now = Calendar::getServerTime(), passed = now - Versus::getPVPActionPointsChangeTime();
  std::int64_t gained = passed / PVP_ACTION_POINTS_CHANGE_INTERVAL,
               elapsed = passed % PVP_ACTION_POINTS_CHANGE_INTERVAL;
  // The current period seems to begin in the future, so the clock was wrong then or is wrong now. Begin a new period.
  if (passed < 0) return Versus::set(Versus::ActionPointsChangeTime, now);
  // Without this, each tick would write the same values again and send the events for them.
  if (gained == 0) return;
  Store::BatchWrite batch;
  Versus::set(Versus::ActionPointsChangeTime, now - elapsed);
  // The limit is applied in 64 bits, before the conversion to `int`, so a very long absence can't
  // overflow.
  setPoints(int(std::min<std::int64_t>(getEnergyPoints() + gained, PVP_ACTION_POINTS_MAX_CHANGE)));
}

void EnergyManager::setPoints(int points) {
  bool wasTiming = isTiming();
  Versus::set(Versus::ActionPoints, points);
  // Going from 6 hearts to 5 begins a period. Going from 5 to 4 keeps the one that is already
  // running.
  if (!wasTiming && isTiming()) Versus::set(Versus::ActionPointsChangeTime, Calendar::getServerTime());
  if (!isTiming()) Player::send(SYNC_ENERGY_COUNT_DOWN_OVER);
  Player::send(SYNC_ENERGY_COUNT_CHANGED, points);
}

bool EnergyManager::addEnergyPoints(int count, bool ignoreLimit) {
  int points = getEnergyPoints();
  if (!ignoreLimit && points >= PVP_ACTION_POINTS_MAX) return false;
  points = base::addSaturating(points, count);
  // With 9 hearts, a bottle of 5 gives 10, and the rest is lost.
  setPoints(ignoreLimit ? points : std::min(points, PVP_ACTION_POINTS_MAX));
  return true;
}

bool EnergyManager::reduceEnergyPoints(int count) {
  int points = getEnergyPoints();
  if (points < count) return false;
  setPoints(points - count);
  return true;
}

// Earlier versions took a heart for a versus match, and gave it back here if the game had ended during the match.
void EnergyManager::addOwedHeart() {
  if (!Versus::isHeartOwed()) return;
  Player::MinorChange change;
  Store::BatchWrite batch;
  Versus::set(Versus::IsHeartOwed, false);
  addEnergyPoints(1, true);
}

bool EnergyManager::useBottle() {
  Store::BatchWrite batch;
  if (Items::getItemCount(ItemConst::ITEM_ID_ENERGY_BOTTLE) == 0) return false;
  // Comes before the bottle is used up, so that a player whose hearts are full keeps it.
  if (!addEnergyPoints(ItemConst::ITEM_ENERGY_BOTTLE_RECOVER_POINTS)) return false;
  Items::useItem(ItemConst::ITEM_ID_ENERGY_BOTTLE);
  return true;
}

int EnergyManager::getBottlePrice() { return tables::ShopDataManager::getPrice(tables::ShopDataManager::kHeartBottle); }

bool EnergyManager::buyBottle() {
  const int price = getBottlePrice();
  if (Player::diamond() < price) return false;
  Store::BatchWrite batch;
  Items::payDiamonds(price, StatisConst::ELIXIR_CONSUME_TYPE_BUY_ENERGY_DIRECTLY, ItemConst::ITEM_ID_ENERGY_BOTTLE);
  Items::addItem(ItemConst::ITEM_ID_ENERGY_BOTTLE, 1);
  return true;
}

void EnergyManager::recycle() {
  timer_.stop();
  timer_.fired().clear();
}

}  // namespace profile
