/*
 * Animates an eye made of a white, a pupil and a lid. The lid follows the player's finger, a timer
 * starts a random movement every 5 s, and an arriving sun replaces the parts with a laughing movie
 * for a second. `laugh_` is also the sign that the eye is laughing, and while it is set the lid
 * doesn't move.
 */
#include "game/battleui/EyeTipsMovie.h"

#include <cmath>

#include "engine/core/GlobalEventManager.h"
#include "engine/core/TickManager.h"
#include "engine/core/Util.h"
#include "game/effects/Effects.h"
#include "rules/board/SunshineManager.h"

namespace battleui {

using platform::Tween;
namespace ease = platform::ease;
namespace prop = platform::prop;

void EyeTipsMovie::onCreate() {
  constexpr int kInterval = 5000;
  View::onCreate();
  name = "eye";
  white_ = drawing_.picture(*this, "EyeWhite");
  pupil_ = drawing_.picture(*this, "EyePupil");
  media::VexelUtil::pivotInMiddle(*pupil_);
  // Read after the pivot has been set, because glance() uses it to bring the pupil back.
  restPosition_ = {pupil_->x(), pupil_->y()};
  lid_ = base::make<media::BitmapMovie_Timer>(40, drawing_.atlas().movie("EyeLid"));
  drawing_.in("hint").put(*this, lid_, "EyeLid");
  lid_->setVisible(false);
  input::DisplayUtil::registerTouchClick(this, this, {scope_, requestHint_}, input::Press::None, "");
  frame().add(base::handler(this, &EyeTipsMovie::update));
  core::GlobalEventManager::add(
      this, board::SunshineManager::SYNC_SUNSHINE_ADD_MP, base::handler(this, &EyeTipsMovie::laugh));
  core::TickTimerManager::add(base::handler(this, &EyeTipsMovie::randomAction), kInterval);
}

void EyeTipsMovie::update() {
  // Acts only when the press begins or ends, or the lid would restart on every frame.
  if (std::exchange(isShut_, isDown) == isDown) return;
  isDown ? moveLid(true) : open();
}

void EyeTipsMovie::moveLid(bool closes, std::function<void()> callback) {
  // The callback is dropped too, so a blink that is refused doesn't open the lid afterwards.
  if (laugh_) return;
  lid_->setVisible(true);
  lid_->setFrameInfo(drawing_.atlas().movie("EyeLid", closes));
  lid_->goStartToEndThenStopDo(false, std::move(callback));
}

void EyeTipsMovie::open() {
  moveLid(false, [this] { lid_->setVisible(false); });
}

void EyeTipsMovie::randomAction() {
  int chance = base::Random::views().below(10000);
  // Of all draws, 40% blink, 35% make the pupil spring back from 0.6 of its size, and 25% glance.
  // A pressed eye skips the blink.
  if (chance < 4000) {
    if (!isDown) moveLid(true, [this] { open(); });
  } else if (chance < 7500) {
    Tween::to(pupil_.get(), 0.5, {{prop::scale, 0.6}}, ease::bounceOut, {.life = scope_, .from = true});
  } else {
    glance();
  }
}

void EyeTipsMovie::glance() {
  auto& chance = base::Random::views();
  // The distance is 8 to 11. For 10 at 60 degrees, the pupil moves by 5 and 8, since 8.66 is
  // truncated.
  double distance = 8 + chance.below(4), angle = chance.below(360) * base::kPi / 180;
  pupil_->setPosition(restPosition_.x, restPosition_.y);
  auto back = [this] {
    Tween::to(
        pupil_.get(), 0.5, {{prop::x, restPosition_.x}, {prop::y, restPosition_.y}}, ease::quadOut, {.life = scope_});
  };
  Tween::to(
      pupil_.get(), 0.5,
      {{prop::x, restPosition_.x + base::truncate(distance * std::cos(angle))},
       {prop::y, restPosition_.y + base::truncate(distance * std::sin(angle))}},
      ease::quadOut, {.life = scope_, .replaceAll = true, .completed = back});
}

void EyeTipsMovie::laugh() {
  constexpr double kLaughMs = 1000;
  effects::makeLooping(
      scope_, resources::DataGameEffectResource, resources::Laugh,
      [this](const base::Ref<media::BitmapMovie_Timer>& laugh) {
        if (!laugh) return;
        if (laugh_) laugh_->removeFromParent(true);
        laugh_ = laugh;
        base::Rect eye = white_->bounds(this);
        laugh->setPosition(eye.x + eye.width / 2 - 1, eye.y + eye.height / 2 + 1);
        addChild(laugh);
        setLaughing(true);
        // Another sun during a laugh starts the second anew. The earlier timer would end the new
        // laugh too soon.
        core::Util::cancelDelay(laughDelay_);
        laughDelay_ = core::Util::callFunctionDelay(scope_, kLaughMs, [this] { setLaughing(false); });
      });
}

void EyeTipsMovie::setLaughing(bool laughs) {
  white_->setVisible(!laughs);
  pupil_->setVisible(!laughs);
  // Hidden in both cases, so that a blink interrupted by the laugh leaves no lid behind.
  lid_->setVisible(false);
  if (laughs) return;
  laugh_->removeFromParent(true);
  laugh_ = nullptr;
}

}  // namespace battleui
