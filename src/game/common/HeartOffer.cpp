#include "game/common/HeartOffer.h"

#include "engine/forms/Toast.h"
#include "engine/texts/Text.h"
#include "rules/profile/Codes.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Items.h"
#include "rules/shop/Purchase.h"

namespace common {

using profile::ItemConst;

void offerHearts(std::function<void()> refilled) {
  constexpr int kMinute = 60;
  auto& energy = profile::EnergyManager::getInstance();
  bool hasBottle = profile::Items::getItemCount(ItemConst::ITEM_ID_ENERGY_BOTTLE) > 0;
  if (hasBottle || shop::canHaveDiamonds(ItemConst::ITEM_PRICE_ENERGY_BOTTLE))
    return energy.insufficientEnergyHandler(std::move(refilled));
  int minutes = (energy.timeRemain() + kMinute - 1) / kMinute;
  forms::refuse(texts::fill(texts::Text::TEXT_NEXT_HEART, {{"[%count%]", minutes}}));
}

}  // namespace common
