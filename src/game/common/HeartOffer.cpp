/*
 * Decides between a heart refill and a toast: `offerHearts` passes `refilled` to the energy
 * manager only if a bottle is in stock or can be paid for, and otherwise shows `nextHeartMessage`.
 */
#include "game/common/HeartOffer.h"

#include "engine/forms/Toast.h"
#include "engine/texts/Text.h"
#include "rules/profile/Codes.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Items.h"
#include "rules/profile/Player.h"
#include "rules/shop/Purchase.h"

namespace common {

using profile::ItemConst;

bool canOfferHearts() {
  return profile::Items::getItemCount(ItemConst::ITEM_ID_ENERGY_BOTTLE) > 0 ||
         shop::canGetDiamonds(ItemConst::ITEM_PRICE_ENERGY_BOTTLE);
}

std::string nextHeartMessage() {
  if (profile::Player::gifts() > 0) return texts::Text::TEXT_HEART_FROM_GIFT;
  constexpr int kMinute = 60;
  // Rounds up: 61 seconds left give (61 + 59) / 60 = 2 minutes, and 1 second gives 1 instead of 0.
  int minutes = (profile::EnergyManager::getInstance().timeRemain() + kMinute - 1) / kMinute;
  return texts::fill(texts::Text::TEXT_NEXT_HEART, {{"[%count%]", minutes}});
}

void offerHearts(std::function<void()> refilled) {
  if (!canOfferHearts()) return forms::toastOnce(nextHeartMessage());
  profile::EnergyManager::getInstance().insufficientEnergyHandler(std::move(refilled));
}

}  // namespace common
