/*
 * Puts the hammer page and the catalogue side by side in a strip that moves by one screen width,
 * and fades them in over the scene. The scene is hidden once the form is opaque, and must be
 * visible again before the form starts to fade out. Both pages close the form through back, while
 * onDisposed restores the scene if the form goes without it.
 */
#include "game/shop/FormShowPurchase.h"

#include "game/scenes/Scenes.h"
#include "game/shop/PageCellShow.h"
#include "game/shop/PageKabiCellHouse.h"

namespace shop {
namespace {

using platform::kStageWidth, platform::kStageHeight, platform::kStageArea;

using media::VexelUtil::put;

// Also given to Window as its duration, so that the fade in back and the closing take equally
// long.
constexpr double kFade = 0.5;
constexpr std::uint32_t kBackdrop = 0xFFFFCC;

// The scene doesn't have to be drawn while this form covers it.
void setSceneVisible(bool shown) {
  if (auto* scene = scenes::current()) scene->setVisible(shown);
}

}  // namespace

FormShowPurchase::FormShowPurchase(std::function<void()> closed)
    : Window("FormShowPurchase", {.backdrop = false, .slide = 0, .seconds = kFade, .onClosed = std::move(closed)}) {}

void FormShowPurchase::build() {
  addChild(base::make<platform::Quad>(kStageWidth, kStageHeight, kBackdrop));
  forms::DragStrip::Options options{.overscroll = 150, .step = kStageWidth, .turn = forms::onePageBeyond(50)};
  options.moved = [this] { updateArrows(); };
  strip_ = put(*this, base::make<forms::DragStrip>(kStageArea, options));
  strip_->setMaxOffset(kStageWidth);
  auto leave = [this] { back(); };
  put(strip_->content(), base::make<PageKabiCellHouse>(leave));
  put(strip_->content(), base::make<PageCellShow>(leave), {kStageWidth, 0});
  btnNext_ = addArrow(drawing_.in("draw"), 1);
  btnPre_ = addArrow(drawing_.in("catalogue").of("prev"), 0);
  updateArrows();
  setAlpha(0);
  // Hiding the scene any earlier would leave nothing behind the half-transparent form.
  platform::Tween::to(
      this, kFade, {{platform::prop::alpha, 1}}, platform::ease::quadOut,
      {.life = scope_, .completed = [] { setSceneVisible(false); }});
}

base::Ref<platform::DisplayObject> FormShowPurchase::addArrow(const resources::Drawing& drawing, int page) {
  constexpr double kBob = 30;
  auto arrow = drawing.picture(*this, "arrow");
  arrow->name = page ? "toCatalogue" : "toHammers";
  if (page == 0) media::VexelUtil::mirror(*arrow);
  base::Point edge{arrow->x(), arrow->y()};
  // The arrow swings between its drawn place and a point 30 to the left of it for the next page,
  // or 30 to the right for the previous one.
  arrow->setX(edge.x + (page ? -kBob : kBob));
  input::DisplayUtil::tweenLoopBetweenTwoPoint(arrow.get(), edge, 0.3);
  bind(arrow, [this, page] { strip_->slideTo(page * kStageWidth, 0.5, platform::ease::backOut); }, input::Press::Fade);
  strip_->addHandle(*arrow);
  return arrow;
}

void FormShowPurchase::updateArrows() {
  // The strip may report movement while build is still adding the arrows. btnPre_ is set last, so
  // once it exists, btnNext_ does too.
  if (!btnPre_) return;
  btnNext_->setVisible(strip_->index() == 0);
  btnPre_->setVisible(strip_->index() == 1);
}

void FormShowPurchase::back() {
  setSceneVisible(true);
  platform::Tween::to(this, kFade, {{platform::prop::alpha, 0}}, platform::ease::quadOut, {.life = scope_});
  close();
}

void FormShowPurchase::onDisposed() {
  setSceneVisible(true);
  Window::onDisposed();
}

}  // namespace shop
