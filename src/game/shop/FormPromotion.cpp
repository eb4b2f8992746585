/*
 * Lets the player leaf through the offers and buy or claim the selected one. `build` sets up a
 * drag strip, the texts and the buttons before the cards. A drag or an arrow calls `beginTurn`,
 * which locks the strip; `handleMove` scales the cards on the way, and `handleRest` unlocks it and
 * shows the texts of the new card. `buyOrTake` checks the state and the price, then goes through
 * `ask` or directly to `take`. The selection isn't stored here: it is `strip_->index()`, used as
 * an index into `boxes_`.
 */
#include "game/shop/FormPromotion.h"

#include <fmt/format.h>

#include "engine/config/ConfigDynamic.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/Toast.h"
#include "engine/texts/Text.h"
#include "game/common/FormConfirmShop.h"
#include "game/common/MenuPage.h"
#include "game/shop/FormRecharge.h"
#include "rules/profile/Codes.h"
#include "rules/profile/Player.h"
#include "rules/shop/Promotions.h"
#include "rules/shop/Purchase.h"
#include "rules/shop/StoreManager.h"
#include "rules/tables/ShopDataManager.h"

namespace shop {
namespace {

using common::FormConfirmShop;
using media::VexelUtil::put;
using profile::ActivityConst, profile::Player;
using tables::PromotionData, tables::PromotionDataManager;
using texts::Text;

constexpr double kCardDistance = 210, kFirstCardX = 310, kCardY = 230;
// A card has its full size up to the distance `kFullSizeDistance` from the middle, and the scale `kSmallestScale` from
// `kSmallSizeDistance` on.
constexpr double kFullSizeDistance = 40, kSmallSizeDistance = 150, kSmallestScale = 0.8;

struct Texts {
  int type;
  const std::string *progress, *notYet, *taken, *success;
};
// Goods for sale have no `notYet` text, so `buyOrTake` relies on their state not being `NotYet`.
const Texts kTexts[] = {
    {ActivityConst::ACTIVITY_TYPE_PROMOTION, &Text::TEXT_FORM_ACTIVITY_EXTRA_DESCRIPTION_PROMOTION, nullptr,
     &Text::TEXT_PROMOTION_GET_FAILED_FOR_SOLD_OUT, &Text::TEXT_PROMOTION_GET_SUCCESS},
    {ActivityConst::ACTIVITY_TYPE_RECHARGE_AWARDS, &Text::TEXT_FORM_ACTIVITY_EXTRA_DESCRIPTION_RECHARGE,
     &Text::TEXT_RECHARGE_GET_FAILED_FOR_NOT_YET, &Text::TEXT_RECHARGE_GET_FAILED_FOR_GOT_ALREADY,
     &Text::TEXT_RECHARGE_GET_SUCCESS},
    {ActivityConst::ACTIVITY_TYPE_CONSUME_AWARDS, &Text::TEXT_FORM_ACTIVITY_EXTRA_DESCRIPTION_CONSUME,
     &Text::TEXT_CONSUME_GET_FAILED_FOR_NOT_YET, &Text::TEXT_CONSUME_GET_FAILED_FOR_GOT_ALREADY,
     &Text::TEXT_CONSUME_GET_SUCCESS}};
// The type must have a row in `kTexts`, because the result of the search is used without a check.
// A new kind of offer needs its own row first.
const Texts& textsOf(const PromotionData& promotion) {
  return *std::ranges::find(kTexts, promotion.type, &Texts::type);
}

// Returns by how many cards a drag turns the row, which has followed the finger by `drag`. If the finger was fast at
// the end, only that counts.
int cardsTurnedBy(double drag, double fling) {
  // A fling of 400 gives 1 + 400 / 310 = 2 cards and returns -2, since a positive distance leads
  // to earlier cards. A slow drag of -150 leaves a remainder of 150, above `kMinDrag`, and returns
  // 1; one of 80 returns 0.
  constexpr double kMinFling = 50, kMinDrag = 100, kFurtherCard = 310;
  const bool isFlung = std::abs(fling) > kMinFling;
  const double distance = isFlung ? fling : drag;
  if (!isFlung && std::fmod(std::abs(distance), kFurtherCard) <= kMinDrag) return 0;
  const int cards = 1 + int(std::abs(distance) / kFurtherCard);
  return distance > 0 ? -cards : cards;
}

}  // namespace

void FormPromotion::build() {
  core::GlobalEventManager::dispatchEvent(common::EVENT_HUD_RES_BTNS_STATUS, common::Counter::Diamonds);
  drawing_.picture(*this, "BeiJing");
  // This locks the strip even if the result is 0 cards, so `handleRest` is needed then too.
  auto turn = [this](double drag, double fling) {
    beginTurn();
    return cardsTurnedBy(drag, fling);
  };
  strip_ = base::make<forms::DragStrip>(
      drawing_.at("window").box, forms::DragStrip::Options{
                                     .overscroll = 0,
                                     .step = kCardDistance,
                                     .turn = turn,
                                     .moved = [this] { handleMove(); },
                                     .rested = [this] { handleRest(); }});
  addChild(strip_);
  for (const char* picture : {"LaoBan", "ShuoMingKuang"}) drawing_.picture(*this, picture);
  addTopic();
  description_ = drawing_.field(*this, "description");
  progress_ = drawing_.field(*this, "performance");
  drawing_.put(
      *this, base::make<media::Bitmap>(resources::HudMenuMainResourceManager.picture("IconElixir")), "IconElixir");
  addButtons();
  // Comes after the texts and buttons, because `showDescription`, called at its end, uses them.
  buildList();
  core::GlobalEventManager::add(this, Player::EVENT_PLAYER_DIAMOND_CHANGED, {scope_, [this] { refreshCards(); }});
}

void FormPromotion::addTopic() {
  const PromotionData* topic = PromotionDataManager::getActivityNavigationTopicData();
  auto words = drawing_.atlas().series("IconActivity");
  // An icon outside the series, or no topic at all, falls back to the picture `DaZhe`.
  bool known = topic && topic->icon >= 0 && topic->icon < int(words.size());
  auto picture = known ? words[std::size_t(topic->icon)] : drawing_.atlas().picture("DaZhe");
  drawing_.put(*this, base::make<media::Bitmap>(picture), "DaZhe");
}

void FormPromotion::addButtons() {
  constexpr double kBob = 25;
  auto arrow = [this](const resources::Drawing& drawing, int by) {
    auto view = drawing.picture(*this, "JianTou");
    if (by > 0) media::VexelUtil::mirror(*view);
    view->name = by > 0 ? "next" : "previous";
    input::DisplayUtil::tweenLoopBetweenTwoPoint(view.get(), {view->x() + by * kBob, view->y()}, 0.3);
    auto turn = [this, by] {
      // Without this check, a second press would start another slide before the card has arrived.
      if (strip_->isLocked) return;
      beginTurn();
      strip_->slideTo(kCardDistance * (strip_->index() + by), 0.25, platform::ease::backOut);
    };
    bind(view, turn, input::Press::Fade);
    strip_->addHandle(*view);
    return view;
  };
  previous_ = arrow(drawing_, -1);
  next_ = arrow(drawing_.of("next"), 1);
  // Both labels lie on this one button, and `showDescription` shows the one that fits the offer.
  // Without offers it keeps `Buy`.
  auto button = drawing_.group(*this, {"AnNiu"});
  buyLabel_ = drawing_.picture(*button, "Buy");
  getLabel_ = drawing_.in("award").picture(*button, "BtnGet");
  getLabel_->setVisible(false);
  bind(button, [this] { buyOrTake(); });
  bind(drawing_.picture(*this, "EXIT"), [this] { close(); });
  if (StoreManager::isOpen())
    bind(drawing_.group(*this, {"YaoPing", "ChongZhi"}), [this] { FormRecharge::offerInPlaceOf(*this, scope_); });
}

// Selects the second card, or the first if there is only one.
void FormPromotion::buildList() {
  // `boxes_.size()` is read before the new card is added, so the first card stands at x 310 and
  // the next at 520.
  for (const PromotionData& promotion : Promotions::offered())
    boxes_.push_back(
        put(strip_->content(), base::make<PromotionBox>(promotion),
            {kFirstCardX + kCardDistance * double(boxes_.size()), kCardY}));
  // The size becomes a double before 1 is subtracted, so an empty list gives -1 and then 0, and
  // not a huge unsigned number. Three cards give 420.
  strip_->setMaxOffset(kCardDistance * std::max(double(boxes_.size()) - 1, 0.));
  strip_->setOffset(std::min(kCardDistance, strip_->maxOffset()));
  showDescription();
}

// Until the card has arrived, its texts are missing, and the row can't be moved again.
void FormPromotion::beginTurn() {
  description_->setText("");
  strip_->isLocked = true;
}

void FormPromotion::handleMove() {
  constexpr double kAtEnd = 30;  // this close to the last card, its arrow disappears
  // At offset 210 the second card is 0 from the middle; this is clamped to 40 and gives the scale
  // 1. Its neighbours, 210 away, are clamped to 150 and get 0.8. Halfway, at a distance of 95, the
  // scale is 1 - 0.2 * 55 / 110 = 0.9.
  for (const auto& box : boxes_) {
    double distance =
        std::clamp(std::abs(box->x() - strip_->offset() - kFirstCardX), kFullSizeDistance, kSmallSizeDistance);
    box->setScale(1 - (1 - kSmallestScale) * (distance - kFullSizeDistance) / (kSmallSizeDistance - kFullSizeDistance));
  }
  previous_->setVisible(strip_->offset() > kAtEnd);
  next_->setVisible(strip_->offset() < strip_->maxOffset() - kAtEnd);
}

void FormPromotion::handleRest() {
  strip_->isLocked = false;
  showDescription();
}

void FormPromotion::showDescription() {
  if (boxes_.empty() || strip_->isLocked) return;
  const PromotionData& promotion = boxes_[std::size_t(strip_->index())]->promotionData();
  const bool isSold = promotion.type == ActivityConst::ACTIVITY_TYPE_PROMOTION;
  buyLabel_->setVisible(isSold);
  getLabel_->setVisible(!isSold);
  description_->setText(promotion.description);
  progress_->setText(fmt::format("{} {}", *textsOf(promotion).progress, Promotions::progressOf(promotion)));
}

void FormPromotion::refreshCards() {
  for (const auto& box : boxes_) box->refreshDataView();
}

void FormPromotion::buyOrTake() {
  if (boxes_.empty() || strip_->isLocked) return;
  const PromotionData promotion = boxes_[std::size_t(strip_->index())]->promotionData();
  const Texts& words = textsOf(promotion);
  switch (Promotions::stateOf(promotion)) {
    case Promotions::Over:
      return forms::toast(Text::TEXT_PROMOTION_OVER);
    case Promotions::Taken:
      return forms::toast(*words.taken);
    case Promotions::NotYet:
      forms::toast(*words.notYet);
      if (StoreManager::isOpen()) FormRecharge::offerInPlaceOf(*this, scope_);
      return;
    case Promotions::Open:
      break;
  }
  // An offer with the price 0 passes this test and also skips the question below. The store isn't
  // checked here, because `FormRecharge::offer` handles a closed one itself.
  if (Player::diamond() < promotion.currentPrice) return FormRecharge::offerInPlaceOf(*this, scope_);
  bool asks = promotion.currentPrice > 0 && config::ConfigDynamic::IS_FORM_CONFIRM_SHOP_OPEN;
  if (asks) {
    ask(promotion);
  } else {
    take(promotion);
  }
}

void FormPromotion::ask(const PromotionData& promotion) {
  // The question can outlast this form, so `life` is checked before `this` is used. The question
  // is removed in both cases.
  auto agreed = [this, promotion, life = base::Life(scope_)] {
    FormConfirmShop::removeForm();
    if (!life.over()) take(promotion);
  };
  FormConfirmShop::show(
      purchaseQuestion(promotion.name, tables::ShopData::Diamonds, promotion.currentPrice), agreed, {},
      {.box = [promotion] { return base::make<PromotionBox>(promotion); }, .scale = 0.9, .top = 52});
}

void FormPromotion::take(const PromotionData& promotion) {
  Promotions::take(promotion, scope_, [this, promotion](bool taken) {
    // The cards are refreshed after a failure too, since the state may have changed meanwhile. A
    // failure for a reason other than `Over` shows no message here.
    refreshCards();
    if (taken) {
      forms::FormConfirm::show(*textsOf(promotion).success, {.needBtnCancel = false});
      showDescription();
    } else if (Promotions::stateOf(promotion) == Promotions::Over) {
      forms::toast(Text::TEXT_PROMOTION_OVER);  // it has ended while the question was open
    }
  });
}

// Follows up the event sent in `build` with one that names no counter.
void FormPromotion::onDisposed() {
  core::GlobalEventManager::dispatchEvent(common::EVENT_HUD_RES_BTNS_STATUS, {});
  Window::onDisposed();
}

}  // namespace shop
