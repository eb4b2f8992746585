/*
 * Shows the award for a first purchase and the elixir recharged so far, and lets the player claim
 * it. `build` looks up the current award and stops at once if there is none. `getAwards` then acts
 * on the state that `Promotions` reports, and asks `Promotions::take` for the award only if it is
 * open.
 */
#include "game/shop/FormFirstRechargeAwards.h"

#include "engine/core/GlobalEventManager.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/Toast.h"
#include "engine/texts/Text.h"
#include "game/shop/FormRecharge.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/Statistics.h"
#include "rules/shop/Promotions.h"

namespace shop {

using texts::Text;

FormFirstRechargeAwards::FormFirstRechargeAwards(std::function<void()> closed)
    : Window("FormFirstRechargeAwards", {.onClosed = std::move(closed)}) {}

void FormFirstRechargeAwards::build() {
  const auto* promotion =
      tables::PromotionDataManager::getFirstRechargeActivityData(profile::Calendar::getServerTime());
  if (!promotion) return dispose();
  promotionData_ = *promotion;
  for (const char* picture : {"bgGold", "pictureAward", "titleFirst", "bgDark", "plateElixir", "iconElixir"})
    drawing_.picture(*this, picture);
  drawing_.field(*this, "txtDescription", promotionData_->description);
  txtElixirRecharged_ = drawing_.field(*this, "txtElixirRecharged");
  auto count = [this] {
    txtElixirRecharged_->setText(
        Text::TEXT_FORM_FIRST_RECHAGE_WORD + std::to_string(profile::Statistics::getElixirRechargeStatis()));
  };
  // Fills in the number now; the listener below repeats this when the player's diamonds change, as
  // after a purchase.
  count();
  core::GlobalEventManager::add(this, profile::Player::EVENT_PLAYER_DIAMOND_CHANGED, {scope_, count});
  bind(drawing_.picture(*this, "btnGet"), [this] { getAwards(); });
  bind(drawing_.picture(*this, "btnClose"), [this] { close(); });
}

void FormFirstRechargeAwards::getAwards() {
  switch (Promotions::stateOf(*promotionData_)) {
    case Promotions::Over:
      return close();
    case Promotions::Taken:
      return forms::toast(Text::TEXT_FIRST_RECHARGE_GET_FAILED_FOR_GOT_ALREADY);
    case Promotions::NotYet:
      forms::toast(Text::TEXT_FIRST_RECHARGE_GET_FAILED_FOR_NOT_YET);
      // This form is hidden while the shop is open and comes back afterwards, so the player can
      // try again.
      return FormRecharge::offerInPlaceOf(*this, scope_);
    case Promotions::Open:
      break;
  }
  Promotions::take(*promotionData_, scope_, [this](bool taken) {
    // If taking fails, the form stays open for another try.
    if (!taken) return;
    forms::FormConfirm::show(Text::TEXT_FIRST_RECHARGE_GET_SUCCESS, {.needBtnCancel = false});
    close();
  });
}

}  // namespace shop
