/*
 * Presents won costumes as boxes that bounce onto the stage, wait for a tap and then disappear.
 * Control passes from `onCreate` through the landings to `allowTaps`, then to `close` and finally
 * `onDisposed`. `hold_` follows these phases: input is off while the boxes fly, on while they
 * wait, and off again while they vanish. The timers and tweens started here are tied to the view's
 * scope and end with it.
 */
#include "game/effects/PopOutShow.h"

#include <algorithm>

#include "engine/core/PhysicsSpecialManager.h"
#include "engine/core/Util.h"
#include "engine/forms/Input.h"
#include "engine/forms/Layers.h"
#include "engine/forms/Toast.h"
#include "engine/input/KeyboardManager.h"
#include "engine/media/PhysicsPicture.h"
#include "engine/texts/Text.h"

namespace effects {
namespace {

using forms::InputHold, forms::Layer, forms::Layers;
using platform::Tween;
namespace ease = platform::ease;
namespace prop = platform::prop;

constexpr base::Point kStart{295, 250};
// `kGlowMs` and `kCloseMs` count from the tap that closes the presentation.
constexpr double kGrowSeconds = 1, kCloseMs = 1600, kGlowMs = 1000;
constexpr int kFullSized = 3;  // this many boxes fit on the stage; if there are more, all of them are smaller

// How fast a box flies to the right, in units per second. It lands three times, and then rests.
double speedOf(std::size_t index, std::size_t count, double size) {
  // A pair gets its own speeds, which spread wider than the 50 and 350 that the formula would
  // give.
  if (count == 2) return index == 0 ? -50 : 400;
  // Spreads the boxes evenly around a speed of 200. Three boxes of full size get -100, 200 and
  // 500; with six of half size, neighbors are 150 apart.
  return 200 + 300 * size * (double(index) - double(count - 1) / 2);
}

class Presentation : public forms::View {
 public:
  explicit Presentation(std::vector<tables::ItemProperty> parts) : parts_(std::move(parts)) {}

  void onCreate() override {
    Container::onCreate();
    name = "wonShows";
    hold_ = InputHold::take();
    auto back = [this] {
      // Ignores the back key while the stage takes no input, so it can't close the boxes in flight
      // or close them twice.
      if (stage() && stage()->input()) close();
    };
    auto landed = [this] {
      // Taps are allowed when the last box has come to rest.
      if (++landed_ == boxes_.size()) allowTaps();
    };
    input::KeyboardManager::regKeyBackFuncSoft(this, {scope_, back});
    // Up to three boxes keep their size, four get 0.75 and six get 0.5. `parts_` must not be
    // empty, which `setShowView` ensures.
    const double size = std::min(1., kFullSized / double(parts_.size()));
    for (const auto& part : parts_) {
      auto box = base::make<common::BoxCellShowForSale>(common::BoxCellShowForSale::Won, part);
      // The holder carries the position, the fitted size and later the pulse, while the box inside
      // has its own scale for growing. The two animations thus don't overwrite each other.
      auto holder = base::make<platform::Container>();
      holder->setPosition(kStart.x, kStart.y);
      holder->setScale(size);
      holder->addChild(box);
      addChild(holder);
      // `boxes_.size()` is the index of this box only as long as the box hasn't been added, so
      // this must come before `push_back`.
      const double speed = speedOf(boxes_.size(), parts_.size(), size);
      boxes_.push_back(box);
      box->setScale(0);
      Tween::to(box.get(), kGrowSeconds, {{prop::scale, 1}}, ease::quadOut, {.life = scope_});
      core::PhysicsSpecialManager::instance().addBounce(
          scope_, {base::make<media::PhysicsPicture>(holder), kStart},
          {.count = 3, .vX = speed, .vY = -800, .aY = 3000, .floor = 450}, landed);
    }
  }

  void show() {
    Layers::add(Layer::Form, this);
    backdrop_ = Layers::addBackdrop(*this);
  }

 private:
  // Runs for any disposal, so input comes back even if the view goes away before a tap.
  void onDisposed() override {
    Layers::fadeBackdrop(backdrop_);
    hold_.release();
  }
  // The boxes pulse gently while they wait for a tap.
  void allowTaps() {
    constexpr double kPulse = 0.95, kPulseSeconds = 0.6;  // smaller, since the boxes almost touch
    hold_.release();
    for (auto& box : boxes_) {
      box->registerSpecialClickEvent([this] { close(); });
      platform::DisplayObject* holder = box->parent();
      // The pulse is relative to the fitted size: a holder at 0.75 shrinks to 0.7125.
      Tween::to(
          holder, kPulseSeconds, {{prop::scale, holder->scale() * kPulse}}, ease::quadOut,
          {.life = scope_, .endless = true});
    }
  }
  void close() {
    // Taken again at once, so that a second tap can't start the closing twice.
    hold_ = InputHold::take();
    for (auto& box : boxes_) {
      forms::toast(texts::fill(texts::Text::TEXT_GET_ITEM_TIPS, {{"[%name%]", box->itemShowData()->name}}));
      box->startShowShadow();
      core::Util::callFunctionDelay(scope_, kGlowMs, [box] { box->tweenToDisappear(); });
    }
    // The boxes begin to disappear after 1000 ms, which leaves them 600 ms before the view is
    // disposed.
    core::Util::callFunctionDelay(scope_, kCloseMs, [this] { dispose(); });
  }

  std::vector<tables::ItemProperty> parts_;
  std::vector<base::Ref<common::BoxCellShowForSale>> boxes_;
  std::size_t landed_ = 0;
  base::Ref<platform::DisplayObject> backdrop_;
  InputHold hold_;
};

}  // namespace

void PopOutShow::setShowView(std::vector<tables::ItemProperty> itemPacks) {
  if (!itemPacks.empty() && Layers::of(Layer::Form)) base::make<Presentation>(std::move(itemPacks))->show();
}

}  // namespace effects
