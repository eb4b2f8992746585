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
  bool hasBottle = profile::Items::getItemCount(ItemConst::ITEM_ID_ENERGY_BOTTLE) > 0;
  if (!hasBottle && !shop::canHaveDiamonds(ItemConst::ITEM_PRICE_ENERGY_BOTTLE))
    return forms::toast(texts::Text::TEXT_ENERGY_NOT_ENOUGH);
  profile::EnergyManager::getInstance().insufficientEnergyHandler(std::move(refilled));
}

}  // namespace common
