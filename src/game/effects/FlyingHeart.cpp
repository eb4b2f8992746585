/*
 * Flies a heart with a shadow trail to a point, lets it burst into a growing shadow, and then
 * removes itself and calls `over_`. Input is off from construction until the burst has ended.
 */
#include "game/effects/FlyingHeart.h"

#include "engine/resources/ScreenAtlases.h"

namespace effects {

void FlyingHeart::fly(platform::Container& into, base::Point to, std::function<void()> over) {
  resources::Drawing menu(resources::HudMenuMainResourceManager, "HudMenuMain-hub");
  fly(into, to, std::move(over), {.from = menu.in("flight")});
}

void FlyingHeart::fly(
    platform::Container& into, base::Point to, std::function<void()> over, const HeartFlight& flight) {
  into.addChild(base::make<FlyingHeart>(to, std::move(over), flight));
}

void FlyingHeart::onCreate() {
  View::onCreate();
  setTouchable(false);
  heart_ = flight_.from.picture(*this, "IconEnergy");
  trail_ = base::make<media::TweenShadowVexel>(heart_.get(), 50, 800, 2);
  trail_->start();
  // The tween moves the corner, so half the size is subtracted: a heart of 40 x 30 bound for (200,
  // 100) ends at (180, 85).
  base::Point end = to_ - base::Point{heart_->width(), heart_->height()} * 0.5;
  platform::Tween::to(
      heart_.get(), flight_.seconds, {{platform::prop::x, end.x}, {platform::prop::y, end.y}}, platform::ease::quadOut,
      {.life = scope_, .completed = [this] { burst(); }});
}

void FlyingHeart::burst() {
  heart_->setAlpha(0);
  auto gone = [this] {
    // Removal may drop the last other reference to this view, and `over_` is still needed
    // afterwards. `over_` is called without a test, so it must not be empty.
    base::Ref<FlyingHeart> self(this);
    hold_.release();
    removeFromParent(true);
    std::exchange(over_, nullptr)();
  };
  trail_->shadowOnce({.duration = 80, .interval = 50, .fadeOut = 500, .scale = flight_.growth, .completed = gone});
}

}  // namespace effects
