/*
 * Throws boxes with won items onto the form layer, lets them bounce, and removes them after a tap.
 * A `Presentation` moves its boxes in `fly` on each tick until the last one has come to rest; then
 * a tap on any box calls `leave`, which shows a tip per item and later disposes the whole
 * presentation. Input is held except between the landing and the tap.
 */
#include "engine/forms/PopOutShow.h"

#include "engine/core/TickManager.h"
#include "engine/core/Util.h"
#include "engine/forms/Input.h"
#include "engine/forms/Layers.h"
#include "engine/forms/RaiseTipsManager.h"
#include "engine/texts/Text.h"

namespace forms {
namespace {

constexpr base::Point kStart{295, 250};
constexpr double kFloor = 450, kJump = -800, kGravity = 3000;  // px, px/s, px/s²
constexpr int kBounces = 3;
constexpr double kGlow = 1000, kGone = 1600;  // ms after the tap

// px/s of the box with this number.
double speedOf(std::size_t i, std::size_t count) {
  // From three boxes on, neighbors differ by 300 px/s: three boxes get -100, 200 and 500, so they
  // spread out from the common start, the first one to the left.
  if (count == 1) return 200;
  if (count == 2) return i ? 400 : -50;
  return -50. * double(count - 1) + 300. * double(i);
}

struct Flight {
  base::Ref<BoxCellerShowForSale> box;
  double speedX, speedY = kJump;
  base::Point place = kStart;  // exact; the box stands on whole pixels
  // Number of times the box has touched the floor; at `kBounces` it rests.
  int contacts = 0;
};

class Presentation : public platform::Container {
 public:
  explicit Presentation(std::vector<ShowItem> shows) : shows_(std::move(shows)) {}

  void onCreate() override {
    Container::onCreate();
    name = "wonShows";
    addChild(media::VexelUtil::coverMaskToStage());
    for (std::size_t i = 0; i < shows_.size(); ++i) {
      auto box = base::make<BoxCellerShowForSale>(BoxCellerShowForSale::Won, shows_[i]);
      box->setPosition(kStart.x, kStart.y);
      box->setScale(0);
      addChild(box);
      platform::Tween::to(box.get(), 1, {{platform::prop::scale, 1}});
      flights_.push_back({box, speedOf(i, shows_.size())});
    }
    hold_ = InputHold::take();
    core::TickManager::instance().addEventListener(base::handler(this, &Presentation::fly));
  }
  void dispose() override {
    if (disposed()) return;
    // Keeps the object alive until the function returns, even if one of the steps below drops the
    // last other reference.
    base::Ref<Presentation> self(this);
    scope_.end();
    // Needed if the presentation goes away while boxes are still in the air; otherwise `fly` has
    // already removed itself.
    core::TickManager::instance().removeEventListener(base::handler(this, &Presentation::fly));
    hold_.release();
    Container::dispose();
  }

 private:
  void fly(const core::TickEvent& tick) {
    double seconds = tick.interval / 1000.;
    bool landed = true;
    for (Flight& flight : flights_) {
      if (flight.contacts == kBounces) continue;
      // Changes the speed before the place, both in proportion to the length of the tick, so the
      // flight takes about as long at any frame rate.
      flight.speedY += kGravity * seconds;
      flight.place = flight.place + base::Point{flight.speedX * seconds, flight.speedY * seconds};
      if (flight.place.y >= kFloor) {
        flight.place.y = kFloor;
        // Each contact halves the sideways speed and weakens the jump: -800 / 1.5 is about -533
        // after the first, -800 / 3 about -267 after the second. The third contact ends the
        // flight.
        if (++flight.contacts < kBounces) flight.speedX /= 2, flight.speedY = kJump / (flight.contacts * 1.5);
      }
      flight.box->setPosition(base::cut(flight.place.x), base::cut(flight.place.y));
      landed = landed && flight.contacts == kBounces;
    }
    if (!landed) return;
    core::TickManager::instance().removeEventListener(base::handler(this, &Presentation::fly));
    hold_.release();
    // Taps are registered only now, so no box can be tapped in flight.
    for (Flight& flight : flights_) flight.box->registSpecialClickEvent([this] { leave(); });
  }
  void leave() {
    // Keeps a second tap from starting `leave` again while the boxes disappear.
    hold_ = InputHold::take();
    for (Flight& flight : flights_) {
      RaiseTipsManager::addRaiseTips(
          texts::fill(texts::Text::TEXT_GET_ITEM_TIPS, {{"[%name%]", flight.box->itemShowData()->name}}));
      flight.box->startShowShadow();
      core::Util::callFunctionDelay(
          scope_, [box = flight.box] { box->tweenToDisappear(); }, kGlow);
    }
    // Leaves 1600 - 1000 = 600 ms for the boxes to disappear before the presentation goes.
    core::Util::callFunctionDelay(
        scope_, [this] { dispose(); }, kGone);
  }

  std::vector<ShowItem> shows_;
  std::vector<Flight> flights_;
  base::Scope scope_;
  InputHold hold_;
};

}  // namespace

void PopOutShow::setShowView(std::vector<ShowItem> itemPacks) {
  // Without boxes, the first tick would count as landed and nothing could be tapped, so the mask
  // would stay forever.
  if (!itemPacks.empty() && Layers::of(Layer::Form))
    Layers::add(Layer::Form, base::make<Presentation>(std::move(itemPacks)));
}

}  // namespace forms
