#include "game/shop/FormPromotion.h"

#include <fmt/format.h>

#include "engine/config/ConfigDynamic.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/TimeUtil.h"
#include "engine/core/Util.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/Input.h"
#include "engine/forms/Toast.h"
#include "engine/texts/Text.h"
#include "game/common/FormConfirmShop.h"
#include "game/common/MenuPage.h"
#include "game/effects/FlyItem.h"
#include "game/shop/FormRecharge.h"
#include "rules/profile/Calendar.h"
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
const Texts kTexts[] = {
    {ActivityConst::ACTIVITY_TYPE_PROMOTION, &Text::TEXT_FORM_ACTIVITY_EXTRA_DESCRIPTION_PROMOTION, nullptr,
     &Text::TEXT_PROMOTION_GET_FAILED_FOR_SOLD_OUT, &Text::TEXT_PROMOTION_GET_SUCCESS},
    {ActivityConst::ACTIVITY_TYPE_RECHARGE_AWARDS, &Text::TEXT_FORM_ACTIVITY_EXTRA_DESCRIPTION_RECHARGE,
     &Text::TEXT_RECHARGE_GET_FAILED_FOR_NOT_YET, &Text::TEXT_RECHARGE_GET_FAILED_FOR_GOT_ALREADY,
     &Text::TEXT_RECHARGE_GET_SUCCESS},
    {ActivityConst::ACTIVITY_TYPE_CONSUME_AWARDS, &Text::TEXT_FORM_ACTIVITY_EXTRA_DESCRIPTION_CONSUME,
     &Text::TEXT_CONSUME_GET_FAILED_FOR_NOT_YET, &Text::TEXT_CONSUME_GET_FAILED_FOR_GOT_ALREADY,
     &Text::TEXT_CONSUME_GET_SUCCESS}};
const Texts& textsOf(const PromotionData& promotion) {
  return *std::ranges::find(kTexts, promotion.type, &Texts::type);
}

// The remaining time in days, or as hours, minutes and seconds on the last day. Empty for an offer that runs for at
// least 90 more days, which counts as permanent. The offer still runs in the second in which it ends, so that second is
// added.
std::string timeLeft(const PromotionData& promotion) {
  constexpr std::int64_t kDay = 24 * 60 * 60, kPermanent = 90 * kDay;
  std::int64_t secondsLeft = promotion.awardEndTime - profile::Calendar::getServerTime();
  if (secondsLeft >= kPermanent) return "";
  if (secondsLeft < kDay) return core::TimeUtil::formatTimeString(double(std::max<std::int64_t>(secondsLeft + 1, 0)));
  return texts::fill(Text::TEXT_PROMOTION_DAYS_LEFT, {{"[%count%]", int(secondsLeft / kDay + 1)}});
}

}  // namespace

void FormPromotion::build() {
  core::GlobalEventManager::dispatchEvent(common::EVENT_HUD_RES_BTNS_STATUS, common::Counter::Diamonds);
  drawing_.picture(*this, "BeiJing");
  strip_ = base::make<forms::DragStrip>(
      drawing_.at("window").box,
      forms::DragStrip::Options{
          .overscroll = 220, .step = kCardDistance, .turnDistance = 100, .moved = [this] { handleMove(); }});
  addChild(strip_);
  for (const char* picture : {"LaoBan", "ShuoMingKuang"}) drawing_.picture(*this, picture);
  addTopic();
  description_ = drawing_.field(*this, "description");
  progress_ = drawing_.field(*this, "performance");
  timeLeft_ = drawing_.picture(*this, "timeLeft");
  countdown_ = drawing_.field(*this, "countdown");
  drawing_.put(
      *this, base::make<media::Bitmap>(resources::HudMenuMainResourceManager.picture("IconElixir")), "IconElixir");
  addButtons();
  refreshEverySecond();
  core::GlobalEventManager::add(this, Player::EVENT_PLAYER_DIAMOND_CHANGED, {scope_, [this] { refresh(); }});
}

void FormPromotion::addTopic() {
  const PromotionData* topic = PromotionDataManager::getActivityNavigationTopicData();
  auto words = drawing_.atlas().series("IconActivity");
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
    auto turn = [this, by] { strip_->slideTo((strip_->index() + by) * kCardDistance, 0.25, platform::ease::backOut); };
    bind(view, turn, input::Press::Fade);
    strip_->addArrow(*view);
    return view;
  };
  previous_ = arrow(drawing_, -1);
  next_ = arrow(drawing_.of("next"), 1);
  auto button = drawing_.group(*this, {"AnNiu"});
  buyLabel_ = drawing_.picture(*button, "Buy");
  getLabel_ = drawing_.in("award").picture(*button, "BtnGet");
  bind(button, [this] { buyOrTake(); });
  bind(drawing_.picture(*this, "EXIT"), [this] { close(); });
  if (StoreManager::isOpen())
    bind(drawing_.group(*this, {"YaoPing", "ChongZhi"}), [this] { FormRecharge::offerInPlaceOf(*this, scope_); });
}

// Keeps the selected card in the middle if its offer still runs. Otherwise selects the second card, or the first if
// there is only one.
void FormPromotion::buildList() {
  const int last = selected() ? selected()->ID : -1;
  strip_->content().removeChildren(true);
  boxes_.clear();
  for (const PromotionData& promotion : Promotions::offered())
    boxes_.push_back(
        put(strip_->content(), base::make<PromotionBox>(promotion),
            {kFirstCardX + kCardDistance * double(boxes_.size()), kCardY}));
  strip_->setMaxOffset(kCardDistance * std::max(double(boxes_.size()) - 1, 0.));
  auto middle = std::ranges::find(boxes_, last, [](const auto& box) { return box->promotionData().ID; });
  std::size_t index = middle != boxes_.end() ? std::size_t(middle - boxes_.begin()) : boxes_.size() > 1;
  strip_->setOffset(kCardDistance * double(index));
}

void FormPromotion::handleMove() {
  for (const auto& box : boxes_) {
    double distance =
        std::clamp(std::abs(box->x() - strip_->offset() - kFirstCardX), kFullSizeDistance, kSmallSizeDistance);
    box->setScale(1 - (1 - kSmallestScale) * (distance - kFullSizeDistance) / (kSmallSizeDistance - kFullSizeDistance));
  }
  showDescription();
}

const PromotionData* FormPromotion::selected() const {
  std::size_t index = std::size_t(std::max(strip_->index(), 0));
  return index < boxes_.size() ? &boxes_[index]->promotionData() : nullptr;
}

void FormPromotion::showDescription() {
  const PromotionData* promotion = selected();
  int index = strip_->index();
  previous_->setVisible(index > 0);
  next_->setVisible(index + 1 < int(boxes_.size()));
  bool sold = !promotion || promotion->type == ActivityConst::ACTIVITY_TYPE_PROMOTION;
  buyLabel_->setVisible(sold);
  getLabel_->setVisible(!sold);
  description_->setText(promotion ? promotion->description : "");
  progress_->setText(
      promotion ? fmt::format("{} {}", *textsOf(*promotion).progress, Promotions::progressOf(*promotion)) : "");
  countdown_->setText(promotion ? timeLeft(*promotion) : "");
  timeLeft_->setVisible(!countdown_->text().empty());
}

void FormPromotion::refresh() {
  for (const auto& box : boxes_) box->refreshDataView();
  showDescription();
}

// Every second, removes offers that have ended and adds those that have begun.
void FormPromotion::refreshEverySecond() {
  auto isShown = [](const auto& box, const PromotionData& promotion) {
    return box->promotionData().ID == promotion.ID;
  };
  if (!strip_->isMoving() && !std::ranges::equal(boxes_, Promotions::offered(), isShown)) buildList();
  showDescription();
  core::Util::callFunctionDelay(scope_, 1000, [this] { refreshEverySecond(); });
}

void FormPromotion::buyOrTake() {
  if (!selected() || strip_->isFlung()) return;
  PromotionData promotion = *selected();
  const Texts& words = textsOf(promotion);
  switch (Promotions::stateOf(promotion)) {
    case Promotions::Over:
      buildList();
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
  if (Player::diamond() < promotion.currentPrice) return FormRecharge::offerInPlaceOf(*this, scope_);
  bool asks = promotion.currentPrice > 0 && config::ConfigDynamic::IS_FORM_CONFIRM_SHOP_OPEN;
  if (asks) {
    ask(promotion);
  } else {
    take(promotion);
  }
}

void FormPromotion::ask(const PromotionData& promotion) {
  auto agreed = [this, promotion, life = base::Life(scope_)] {
    FormConfirmShop::removeForm();
    if (!life.over()) take(promotion);
  };
  FormConfirmShop::show(
      purchaseQuestion(promotion.name, tables::ShopData::Diamonds, promotion.currentPrice), agreed, {},
      {.box = [promotion] { return base::make<PromotionBox>(promotion); }, .scale = 0.9, .top = 52});
}

void FormPromotion::take(const PromotionData& promotion) {
  Promotions::take(
      promotion, scope_,
      [this, promotion](bool taken) {
        refresh();
        // The offer has ended while the question was open.
        if (!taken && Promotions::stateOf(promotion) == Promotions::Over) forms::toast(Text::TEXT_PROMOTION_OVER);
      },
      [this, &words = textsOf(promotion)] {
        // The message would open below the goods that still fly to the menu.
        core::Util::callFunctionDelay(scope_, effects::FlyItem::kTotalMs, [&words, hold = forms::InputHold::take()] {
          hold.release();
          forms::FormConfirm::show(*words.success, {.needBtnCancel = false});
        });
      });
}

void FormPromotion::onDisposed() {
  core::GlobalEventManager::dispatchEvent(common::EVENT_HUD_RES_BTNS_STATUS, {});
  Window::onDisposed();
}

}  // namespace shop
