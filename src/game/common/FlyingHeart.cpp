/*
 * Moves a heart to its target in 0.8 seconds with a trail behind it, then hides it, lets the trail
 * burst, and calls `over_` once the burst has ended. The view removes itself, so callers of `fly`
 * keep no reference.
 */
#include "game/common/FlyingHeart.h"

#include "engine/resources/Drawing.h"
#include "engine/resources/ScreenAtlases.h"

namespace common {

void FlyingHeart::fly(platform::Container& into, base::Point to, std::function<void()> over) {
  into.addChild(base::make<FlyingHeart>(to, std::move(over)));
}

void FlyingHeart::onCreate() {
  View::onCreate();
  setTouchable(false);
  heart_ = resources::Drawing(resources::HudMenuMainResourceManager, "HudMenuMain-hub")
               .in("flight")
               .picture(*this, "IconEnergy");
  trail_ = base::make<media::TweenShadowVexel>(heart_.get(), 50, 800, 2);
  trail_->start();
  // `to_` is the middle of the target, but the heart is placed by its corner: a 40 x 40 heart
  // bound for (300, 200) ends at (280, 180).
  base::Point end = to_ - base::Point{heart_->width(), heart_->height()} * 0.5;
  platform::Tween::to(
      heart_.get(), 0.8, {{platform::prop::x, end.x}, {platform::prop::y, end.y}}, platform::ease::quadOut,
      {.life = scope_, .completed = [this] { burst(); }});
}

void FlyingHeart::burst() {
  heart_->setAlpha(0);
  trail_->shadowOnce({.duration = 80, .interval = 50, .fadeOut = 500, .scale = 15, .over = [this] {
                        // Keeps the view alive after its removal, so that `over_` can still be
                        // read. `over_` must hold a function, as it is called without a check.
                        base::Ref<FlyingHeart> self(this);
                        hold_.release();
                        removeFromParent(true);
                        std::exchange(over_, nullptr)();
                      }});
}

}  // namespace common
