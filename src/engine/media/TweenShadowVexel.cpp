/*
 * Adds fading copies of a target to the target's parent while a trail is running. `start` and
 * `shadowOnce` store the options and call `run`, which makes the first copy and connects `onFrame`
 * to the target's frame signal. `onFrame` then decides by the clock whether to make another copy
 * or to end the trail. Each copy belongs to its own tween, so it fades out independently of the
 * trail.
 */
#include "engine/media/TweenShadowVexel.h"

#include <cmath>

#include "platform/time/Clock.h"

namespace media {

using platform::Clock;

void TweenShadowVexel::set(Options& options) {
  // The duration and the callback are replaced by each call, while the other values stay as they
  // were unless an option changes them.
  duration_ = std::max(0., options.duration);
  if (options.interval > 0) interval_ = options.interval;
  if (options.fadeOut > 0) fade_ = options.fadeOut;
  if (options.scale >= 0) scale_ = options.scale;
  if (options.color != 0xFFFFFF) color_ = options.color;
  completed_ = std::move(options.completed);
}

void TweenShadowVexel::start(Options options) {
  set(options);
  loopInterval_ = std::max(0., options.loopInterval);
  loopDuration_ = std::max(0., options.loopDuration);
  run(false);
}

void TweenShadowVexel::shadowOnce(Options options) {
  set(options);
  run(true);
}

void TweenShadowVexel::run(bool restart) {
  // A plain `start` during a trail doesn't reset `start_`, so a new duration still counts from the
  // old beginning.
  if (!target_ || (running_ && !restart)) return;
  start_ = next_ = Clock::now();
  if (running_) {
    next_ += interval_;
    return;
  }
  running_ = true;
  makeImage();
  next_ += interval_;
  target_->frame().add(base::handler(this, &TweenShadowVexel::onFrame));
}

void TweenShadowVexel::stop() {
  running_ = false;
  if (target_) target_->frame().remove(base::handler(this, &TweenShadowVexel::onFrame));
}

void TweenShadowVexel::setTarget(platform::DisplayObject* target) {
  // Must happen before the assignment, because `stop` disconnects the handler from the old target.
  if (target_.get() != target) stop();
  target_ = target;
}

void TweenShadowVexel::onFrame() {
  double now = Clock::now();
  if (duration_ > 0 && now >= start_ + duration_) {
    // Taken out before the call, so that the callback can start a new trail with a callback of its
    // own.
    auto completed = std::exchange(completed_, nullptr);
    stop();
    if (completed) completed();
    return;
  }
  // With an interval of 1000 and a duration of 300, copies can appear at 1250 ms, but not at 1400
  // ms.
  if (loopInterval_ > 0 && std::fmod(now - start_, loopInterval_) > loopDuration_) return;
  if (now < next_) return;
  // With an interval of 80, copies are due at 0, 80, 240 and 400 ms, or at the next frame after
  // that.
  next_ = now + 2 * interval_;
  makeImage();
}

void TweenShadowVexel::makeImage() {
  constexpr double kBrightness = 0.6;  // brighter copies would add up to a white blot
  platform::DisplayObject* target = target_.get();
  if (!target || !target->parent()) return;
  base::Ref<Bitmap> image;
  if (auto* movie = dynamic_cast<BitmapMovie*>(target)) {
    image = base::make<Bitmap>(movie->currentBitmapFrameInfo());
    base::Point offset = movie->totalOffsetPt();
    // The offset is mirrored together with a flipped movie.
    image->setPosition(movie->scaleX() > 0 ? offset.x : -offset.x, movie->scaleY() > 0 ? offset.y : -offset.y);
  } else if (auto* picture = dynamic_cast<Bitmap*>(target)) {
    image = base::make<Bitmap>(picture->bitmapData());
  } else {
    return;
  }
  image->setTint(color_);
  if (target->alpha() > 0) {
    image->setBlend(platform::Blend::Add);
    image->setAlpha(kBrightness);
  }
  image->setTouchable(false);
  image->setPosition(image->x() + target->x(), image->y() + target->y());
  image->setScaleX(target->scaleX());
  image->setScaleY(target->scaleY());
  // Takes the index of the target, so the copy lies directly behind it.
  target->parent()->addChildAt(image, target->parent()->childIndex(target));

  // The position moves by half of the growth, so the copy grows around its center: at a natural
  // width of 100, growing from 1 to 1.5 moves `x` by -25.
  double sx = image->scaleX(), sy = image->scaleY(), tx = scale_ * sx, ty = scale_ * sy;
  base::Rect natural = image->ownBounds();
  namespace prop = platform::prop;
  platform::Tween::to(
      image.get(), fade_ / 1000,
      {{prop::alpha, 0},
       {prop::scaleX, tx},
       {prop::scaleY, ty},
       {prop::x, image->x() - natural.width * (tx - sx) / 2},
       {prop::y, image->y() - natural.height * (ty - sy) / 2}},
      platform::ease::quadOut, {.completed = [image] { image->removeFromParent(true); }});
}

}  // namespace media
