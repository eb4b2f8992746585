/*
 * Draws the energy bar with its number, countdown and bottle count, and keeps them up to date
 * through global events. Each event leads to one show method, which reads the current value from
 * the profile again instead of taking it from the event.
 */
#include "game/versus/BoxPVPEnergy.h"

#include <algorithm>

#include "engine/core/GlobalEventManager.h"
#include "engine/core/TimeUtil.h"
#include "game/shop/HeartOffer.h"
#include "rules/profile/Codes.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Items.h"

namespace versus {

using profile::EnergyManager;

void BoxPVPEnergy::onCreate() {
  View::onCreate();
  drawing_.picture(*this, "PVPEnergyBottom");
  bar_ = drawing_.picture(*this, "PVPEnergy");
  drawing_.picture(*this, "IconPVPEnergy");
  hearts_ = drawing_.field(*this, "energy");
  timer_ = drawing_.field(*this, "timer");
  auto use = drawing_.group(*this, {"BtnAddEnergy", "WordShiYong"});
  // The count is a child of the button's group, so it belongs to the area that reacts to a tap.
  heartBottles_ = drawing_.field(*use, "bottles");
  bind(use, shop::useEnergyBottleWithConfirmBottleCount);

  using Bus = core::GlobalEventManager;
  Bus::add(this, EnergyManager::SYNC_ENERGY_COUNT_CHANGED, base::handler(this, &BoxPVPEnergy::showHearts));
  Bus::add(this, EnergyManager::SYNC_ENERGY_RECOVER_TIME_COUNT_DOWN, base::handler(this, &BoxPVPEnergy::showTimer));
  Bus::add(this, EnergyManager::SYNC_ENERGY_COUNT_DOWN_OVER, base::handler(this, &BoxPVPEnergy::showTimer));
  Bus::add(this, profile::Player::EVENT_ITEM_COUNT_CHANGED, base::handler(this, &BoxPVPEnergy::showHeartBottles));
  // The events report changes only, so the first values are filled in by hand.
  showHearts();
  showTimer();
  showHeartBottles();
}

void BoxPVPEnergy::showHearts() {
  constexpr double kMinShare = 0.01;
  int points = EnergyManager::getInstance().getEnergyPoints();
  hearts_->setText(std::to_string(points));
  // At 0 points the share is 0.01 instead of 0, so a sliver of the bar remains.
  double share = std::max(points / double(EnergyManager::PVP_ACTION_POINTS_MAX), kMinShare);
  platform::Tween::to(
      bar_.get(), 0.5, {{media::VexelUtil::filled, share}}, platform::ease::elasticOut, {.life = scope_});
}

// The text is set even while the timer is hidden.
void BoxPVPEnergy::showTimer() {
  const auto& energy = EnergyManager::getInstance();
  timer_->setVisible(energy.isTiming());
  timer_->setText(core::TimeUtil::formatSecondString(energy.timeRemain()));
}

void BoxPVPEnergy::showHeartBottles() {
  heartBottles_->setText(std::to_string(profile::Items::getItemCount(profile::ItemConst::ITEM_ID_ENERGY_BOTTLE)));
}

}  // namespace versus
