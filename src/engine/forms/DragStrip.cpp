/*
 * Lets a finger scroll content along one axis inside a window. A touch on the strip or on a handle
 * starts a drag, which then follows the events of the stage. Releasing the finger turns pages,
 * flings the content or lets it settle. These movements are tweens of the offset, held in
 * `glide_`, and starting one stops the one before. `finger_` tells which touch is followed.
 */
#include "engine/forms/DragStrip.h"

#include <algorithm>

#include "platform/time/Clock.h"

namespace forms {

using platform::kTapDistance;

namespace {

constexpr double kFlingDistance = 150;  // in units of the stage
constexpr double kRestMs = 100;         // a finger that hasn't moved for this many ms doesn't fling

}  // namespace

DragStrip::DragStrip(const base::Rect& window, Options options)
    : window_(window), options_(std::move(options)), content_(base::make<Content>()) {}

void DragStrip::onCreate() {
  View::onCreate();
  setPosition(window_.x, window_.y);
  if (options_.clip) setClip(ownBounds());
  addChild(content_);
  touched().add(base::handler(this, &DragStrip::beginDrag));
}

void DragStrip::addHandle(platform::DisplayObject& handle) {
  handle.touched().add(base::handler(this, &DragStrip::beginDrag));
}

platform::DisplayObject* DragStrip::hit(base::Point local) {
  const base::Point inside{std::clamp(local.x, 0., window_.width), std::clamp(local.y, 0., window_.height)};
  if (local != inside) return nullptr;  // unlike in `Rect::contains`, the right and lower edges belong to the strip
  platform::DisplayObject* inner = Container::hit(local);
  // Gaps between the content's objects count as the strip itself, so a drag can start there too.
  return inner ? inner : this;
}

// Changes just the limit. An offset that is now too large stays until the next slide clamps it.
void DragStrip::setMaxOffset(double offset) { maxOffset_ = std::max(0., offset); }

void DragStrip::setOffset(double offset) {
  offset_ = offset;
  // The content moves against the offset: a larger offset shows what lies further right or down.
  if (options_.vertical)
    content_->setY(-offset);
  else
    content_->setX(-offset);
  if (options_.moved) options_.moved();
}

void DragStrip::showOffset(platform::DisplayObject& grip, const platform::DisplayObject& track) const {
  // The grip covers the track less its own length. With an offset of 100 of 400, a track of 200
  // and a grip of 40, it stands 40 from the track's start. In overscroll it stays at the end.
  double part = maxOffset_ > 0 ? std::clamp(offset_ / maxOffset_, 0., 1.) : 0;
  if (options_.vertical)
    grip.setY(track.y() + part * (track.height() - grip.height()));
  else
    grip.setX(track.x() + part * (track.width() - grip.width()));
}

void DragStrip::slideTo(double offset, double seconds, platform::Ease ease) {
  glide(std::clamp(offset, 0., maxOffset_), seconds, ease, options_.rested);
}

void DragStrip::beginDrag(const platform::TouchEvent& event) {
  const platform::Touch* touch = event.touch(event.currentTarget, platform::TouchPhase::Began);
  // While a finger drags the strip, further fingers are ignored. A finger that has hardly moved is replaced by a new
  // one.
  bool isDragging = finger_ != kNoFinger && std::abs(dragDistance_) > kTapDistance;
  if (!touch || isLocked || isDragging) return;
  if (event.currentTarget == this) stop();  // a tap on a handle doesn't interrupt a slide
  finger_ = touch->id;
  touchedObject_ = event.currentTarget;
  start_ = offset_;
  dragDistance_ = lastMovement_ = 0;
  // Follow the finger by the events of the stage, since the object under it may disappear.
  stage()->touched().add(base::handler(this, &DragStrip::followFinger));
}

// Two fingers that move at the same time don't drag the strip.
void DragStrip::followFinger(const platform::TouchEvent& event) {
  using platform::TouchPhase;
  // Counted over all touches, not just the followed one, so a second moving finger blocks the
  // drag.
  const bool isSingle = std::ranges::count(event.touches, TouchPhase::Moved, &platform::Touch::phase) == 1;
  for (const platform::Touch& touch : event.touches) {
    if (touch.id != finger_) continue;
    if (touch.phase == TouchPhase::Moved && isSingle) dragBy(alongStrip(touch.movement));
    if (touch.phase == TouchPhase::Ended) endDrag();
  }
}

void DragStrip::dragBy(double by) {
  if (by == 0) return;
  lastMovement_ = by;
  lastTime_ = platform::Clock::now();
  // The part of a distance that exceeds the start distance, with its sign. The step is the
  // difference between two such values, so the content doesn't jump when the drag takes hold. With
  // a start distance of 10, moving from 8 to 13 gives a step of 3, and a further 5 then counts in
  // full.
  auto beyond = [startDistance = options_.startDistance](double distance) {
    return distance - std::clamp(distance, -startDistance, startDistance);
  };
  double step = beyond(dragDistance_ + by) - beyond(dragDistance_);
  dragDistance_ += by;
  // From here on the touch is a drag, not a tap. Presses on buttons are cancelled, and a running
  // slide gives way to the finger. `start_` is taken anew before `stop` empties `glide_`, because
  // the slide has moved the content since the touch began.
  if (std::abs(dragDistance_) > kTapDistance) {
    input::DisplayUtil::cancelPresses(this);
    input::DisplayUtil::cancelPresses(touchedObject_.get());
    if (glide_) start_ = offset_;
    stop();
  }
  // While a slide goes on, a finger within the tap distance doesn't move the content.
  if (step == 0 || glide_) return;
  // Subtracted because the content follows the finger: moving it right or down lowers the offset.
  setOffset(std::clamp(offset_ - step, -options_.overscroll, maxOffset_ + options_.overscroll));
}

void DragStrip::endDrag() {
  finger_ = kNoFinger;
  // The strip may have been taken off the stage during the drag.
  if (stage()) stage()->touched().remove(base::handler(this, &DragStrip::followFinger));
  if (glide_) return;  // a tap doesn't stop the slide that its button has started
  bool inside = offset_ > 0 && offset_ < maxOffset_;
  // The finger must have left the tap distance and still have been moving just before it was
  // lifted. The last movement then stands for its speed: 12 units with a `flingFactor` of 10 give
  // 120.
  bool isFling = std::abs(dragDistance_) > kTapDistance && platform::Clock::now() - lastTime_ < kRestMs;
  double flingDistance = isFling ? lastMovement_ * options_.flingFactor : 0;
  if (options_.turn) {
    // The page nearest to where the drag began. With a step of 300 and a start at 310, `from` is
    // 300, and a `turn` result of 1 leads to 600, or to the maximum offset if that is less. Both
    // distances passed to `turn` are positive when the finger moved right or down.
    const double from = std::round(start_ / options_.step) * options_.step;
    const int pages = options_.turn(start_ - offset_, flingDistance);
    const double to = std::clamp(from + pages * options_.step, 0., maxOffset_);
    return slideTo(to, to == from ? options_.returnSeconds : 0.5, platform::ease::backOut);
  }
  // At or beyond an end, the content just settles back. With `restOffset`, a fling must also
  // exceed `kFlingDistance`, otherwise any fling counts.
  if (!inside || std::abs(flingDistance) <= (options_.restOffset ? kFlingDistance : 0)) return settle();
  // The target may lie in the overscroll, from where `settle` brings it back. With a maximum of
  // 500, an overscroll of 50, an offset of 450 and a fling of -200, it runs to 550 and then
  // returns to 500.
  double target = std::clamp(offset_ - flingDistance, -options_.overscroll, maxOffset_ + options_.overscroll);
  glide(target, 0.5, platform::ease::quadOut, [this] { settle(); });
  // Must follow `glide`, whose call of `stop` resets the flag.
  flung_ = true;
}

void DragStrip::settle() { slideTo(std::round(options_.restOffset ? options_.restOffset() : offset_), 0.2); }

void DragStrip::glide(double offset, double seconds, platform::Ease ease, std::function<void()> then) {
  stop();
  if (offset == offset_) {
    // There is nothing to animate, but the follow-up is still due, so `rested` is also reported
    // when the content already stands at its target.
    if (then) then();
    return;
  }
  auto landed = [this, then = std::move(then)] {
    // Cleared before `then` runs, because `then` may start the next slide, as `settle` does after
    // a fling. Clearing it afterwards would lose that slide.
    glide_ = nullptr;
    if (then) then();
  };
  glide_ = platform::Tween::to(this, seconds, {{prop::offset, offset}}, ease, {.life = scope_, .completed = landed});
}

void DragStrip::stop() {
  flung_ = false;
  if (auto glide = std::exchange(glide_, nullptr)) glide->stop();
}

}  // namespace forms
