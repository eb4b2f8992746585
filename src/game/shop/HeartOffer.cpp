/*
 * Leads from a question to a refill in one of two ways: a bottle from stock is used, or one is
 * bought and then used at once. Both ways end in useBottle. The work happens in the callbacks of
 * the dialogs, which can run after the functions here have returned, so those callbacks keep their
 * own copies of what they need.
 */
#include "game/shop/HeartOffer.h"

#include "engine/forms/FormConfirm.h"
#include "engine/forms/Toast.h"
#include "engine/texts/Text.h"
#include "game/effects/FlyItem.h"
#include "rules/profile/Codes.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Items.h"

namespace shop {

using profile::EnergyManager, profile::ItemConst, profile::Items;
using texts::Text;

static void useBottle() {
  if (!EnergyManager::getInstance().useBottle()) forms::toast(Text::TEXT_ENERGY_ALREADY_FULL);
}

// Asks whether to buy a heart bottle. The player then uses it immediately.
static void buyBottle(const std::function<void()>& refilled) {
  const int price = EnergyManager::getBottlePrice();
  auto buy = [refilled, price] {
    // If the purchase fails, no cost is shown, no bottle is used and `refilled` isn't called.
    if (!EnergyManager::getInstance().buyBottle()) return forms::toast(Text::TEXT_DIAMOND_NOT_ENOUGH);
    effects::flyCost(effects::FlyItem::DiamondsSpent, price);
    useBottle();
    // useEnergyBottleWithConfirmBottleCount passes an empty function, as nothing there waits for
    // the refill.
    if (refilled) refilled();
  };
  forms::FormConfirm::show(
      texts::fill(Text::TEXT_ASK_TO_USE_ELIXIR_BUY_ENERGY_BOTTLE, {{"[%count%]", price}}), {.yes = buy});
}

void useEnergyBottleWithConfirmBottleCount() {
  // Checked before the stock, so that players with full hearts aren't asked to buy or use a
  // bottle.
  if (EnergyManager::getInstance().getEnergyPoints() >= EnergyManager::PVP_ACTION_POINTS_MAX) {
    forms::toast(Text::TEXT_ENERGY_ALREADY_FULL);
  } else if (Items::getItemCount(ItemConst::ITEM_ID_ENERGY_BOTTLE) == 0) {
    buyBottle({});
  } else {
    forms::FormConfirm::show(Text::TEXT_ASK_TO_USE_ENERGY_BOTTLE, {.yes = useBottle});
  }
}

void offerHearts(const std::function<void()>& refilled) {
  forms::toast(Text::TEXT_ENERGY_NOT_ENOUGH);
  int bottles = Items::getItemCount(ItemConst::ITEM_ID_ENERGY_BOTTLE);
  if (bottles == 0) return buyBottle(refilled);
  auto use = [refilled] {
    useBottle();
    refilled();
  };
  forms::FormConfirm::show(
      texts::fill(Text::TEXT_TELL_USER_ENERGY_BOTTLE_REMAIN, {{"[%count%]", bottles}}) +
          Text::TEXT_ASK_TO_USE_ENERGY_BOTTLE,
      {.yes = use});
}

}  // namespace shop
