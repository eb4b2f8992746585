/*
 * Draws one of two cards from the same drawing. An offer for sale gets its price and its old price
 * with a strike, any other offer a progress text. onCreate builds what doesn't change, and
 * refreshDataView then fills in the progress and the mark, and can be called again later.
 */
#include "game/shop/PromotionBox.h"

#include <fmt/format.h>

#include "engine/resources/ScreenAtlases.h"
#include "rules/profile/Codes.h"
#include "rules/shop/Promotions.h"

namespace shop {

static resources::Drawing card() {
  resources::Drawing drawing(resources::FormPromotionResourceManager, "FormPromotion");
  return drawing.in("award").of("card1");
}

PromotionBox::PromotionBox(tables::PromotionData promotion) : promotion_(std::move(promotion)), drawing_(card()) {}

void PromotionBox::onCreate() {
  View::onCreate();
  setTouchable(false);
  name = "offer-" + std::to_string(promotion_.ID);
  bool sold = promotion_.type == profile::ActivityConst::ACTIVITY_TYPE_PROMOTION;
  auto back = drawing_.picture(*this, "MingZiKuang");
  std::string icon = "iconPromotion_" + std::to_string(promotion_.icon);
  drawing_.put(*this, base::make<media::Bitmap>(drawing_.atlas().picture(icon)), "picture");
  drawing_.picture(*this, "JiaGeKuang");
  auto hub = [](const char* name) {
    return base::make<media::Bitmap>(resources::HudMenuMainResourceManager.picture(name));
  };
  drawing_.put(*this, hub("IconElixir"), "money");
  drawing_.field(*this, "name", promotion_.name);
  if (sold) {
    drawing_.field(*this, "price", std::to_string(promotion_.currentPrice));
    drawing_.field(*this, "oldPrice", std::to_string(promotion_.oldPrice));
    drawing_.put(*this, hub("HeiXian"), "strike");
  } else {
    // Stays null on cards for sale, which is how refreshDataView knows that they have no progress
    // to show.
    progress_ = drawing_.field(*this, "progress");
  }
  mark_ = drawing_.picture(*this, sold ? "IconSoldOut" : "IconRecieved");
  setPivot(back->x() + back->width() / 2, back->y() + back->height());
  refreshDataView();
}

void PromotionBox::refreshDataView() {
  // Offers that aren't for sale keep their target in oldPrice, so a progress of 3 with an oldPrice
  // of 10 reads 3/10.
  if (progress_) progress_->setText(fmt::format("{}/{}", Promotions::progressOf(promotion_), promotion_.oldPrice));
  // The mark is created in onCreate, so a refresh has to come after that.
  mark_->setVisible(Promotions::stateOf(promotion_) == Promotions::Taken);
}

}  // namespace shop
