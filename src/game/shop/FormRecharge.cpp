/*
 * Offers packs of diamonds and buys the selected one. `offer` is the way in: it deals with a
 * closed store or an open form before it shows a new one, and hides a pending question meanwhile.
 * `load` fetches the shop's icons before the window's own resources, `build` creates the boxes,
 * `setSelect` marks one of them, and `buy` purchases it.
 */
#include "game/shop/FormRecharge.h"

#include "engine/core/FuncOrderManager.h"
#include "engine/core/Util.h"
#include "engine/forms/Toast.h"
#include "engine/texts/Text.h"
#include "game/common/AssetsManager.h"
#include "game/common/FormConfirmShop.h"
#include "rules/shop/StoreManager.h"

namespace shop {
namespace {

using common::FormConfirmShop;
using texts::Text;

constexpr int kFirstPack = 1, kPacks = 4;  // row of the first pack in the shop's table, and number of packs
constexpr double kSlide = 0.6;             // s

}  // namespace

void FormRecharge::offer(std::function<void()> closed) {
  if (!StoreManager::isOpen()) return showTooFewDiamonds(closed);
  if (getExistInstance()) {
    if (closed) closed();
    return;
  }
  FormConfirmShop::setVisible(false);
  show([closed = std::move(closed)] {
    if (closed) closed();
    FormConfirmShop::setVisible(true);
  });
}

void FormRecharge::offerInPlaceOf(forms::Form& form, const base::Life& life) {
  form.setShown(false);
  offer([&form, life] {
    // `form` is held by reference and may be gone by now, so `life` must not outlast the form.
    if (!life.over()) form.setShown(true);
  });
}

void FormRecharge::load(const base::Life& life, std::function<void()> done) {
  common::AssetsManager::preloadIconShopTexture(life, [=] { Window::load(life, done); });
}

FormRecharge::FormRecharge(std::function<void()> closed)
    : Window("formRecharge", {.slide = 500, .seconds = kSlide, .onClosed = std::move(closed)}) {}

void FormRecharge::build() {
  drawing_.picture(*this, "bg");
  drawing_.picture(*this, "recharge");
  for (int i = 0; i < kPacks; ++i) {
    // Each box is drawn with the art of `box0`, while its place comes from its own drawing: the
    // middle of the lower edge of `ShopBoxBack`.
    auto box = base::make<ShopBox>(kFirstPack + i, drawing_.of("box0"));
    auto drawing = drawing_.of("box" + std::to_string(i));
    const base::Rect& place = drawing.at("ShopBoxBack").box;
    box->name = "pack" + std::to_string(kFirstPack + i);
    box->setPosition(place.x + place.width / 2, place.y + place.height);
    box->setTouchable(true);
    bind(box, [this, i] { setSelect(std::size_t(i)); }, input::Press::Fade);
    addChild(box);
    drawing.picture(*this, "IconNowHave");  // the nail that holds the box
    rechargeBoxes_.push_back(box);
  }
  bind(drawing_.picture(*this, "buy"), [this] { buy(); });
  bind(drawing_.picture(*this, "exit"), [this] { close(); });
  setSelect(0);
  // Waits 600 ms, as long as the form takes to slide in.
  core::Util::callFunctionDelay(scope_, kSlide * 1000, [] { forms::toast(Text::TEXT_ELIXIR_NOT_ENOUGH_TIPS); });
}

void FormRecharge::setSelect(std::size_t selected) {
  constexpr std::uint32_t kOther = 0x777777, kChosen = 0xFFFFFF;
  currentSelect_ = selected;
  for (std::size_t i = 0; i < rechargeBoxes_.size(); ++i)
    media::VexelUtil::tint(*rechargeBoxes_[i], i == selected ? kChosen : kOther);
}

// After a purchase, popups such as a new medal wait until the diamonds have landed in their counter.
void FormRecharge::buy() {
  constexpr double kFlightMs = 1500;
  purchaseInShop(scope_, rechargeBoxes_[currentSelect_]->goodsID(), [this](bool bought) {
    if (!bought) return;
    // The function is empty: what counts is the hold it owns, which is released when the function
    // is destroyed after its run. It is bound to the program's scope, because this form closes
    // right away and the delay must outlast it.
    core::Util::callFunctionDelay(base::Scope::program(), kFlightMs, [popupHold = core::FuncOrderManager::hold()] {});
    close();
  });
}

}  // namespace shop
