#include "engine/forms/DragStrip.h"

#include <algorithm>

#include "platform/time/Clock.h"

namespace forms {
namespace {

constexpr double kTap = 15, kFling = 150;  // px
constexpr double kStill = 100;             // a finger that hasn't moved for this many ms doesn't fling

}  // namespace

DragStrip::DragStrip(const base::Rect& window, Options options)
    : window_(window), options_(std::move(options)), content_(base::make<Content>()) {}

void DragStrip::onCreate() {
  View::onCreate();
  setPosition(window_.x, window_.y);
  if (options_.clip) setClip(ownBounds());
  addChild(content_);
  touched().add(base::handler(this, &DragStrip::begin));
}

void DragStrip::addArrow(platform::DisplayObject& arrow) {
  arrow.touched().add(base::handler(this, &DragStrip::begin));
}

platform::DisplayObject* DragStrip::hit(base::Point local) {
  if (!ownBounds().contains(local)) return nullptr;
  platform::DisplayObject* inner = Container::hit(local);
  return inner ? inner : this;
}

void DragStrip::setEnd(double offset) { end_ = std::max(0., offset); }

void DragStrip::setOffset(double offset) {
  offset_ = offset;
  if (options_.vertical)
    content_->setY(-offset);
  else
    content_->setX(-offset);
  if (options_.moved) options_.moved();
}

void DragStrip::showOffset(platform::DisplayObject& grip, const platform::DisplayObject& track) const {
  double part = end_ > 0 ? std::clamp(offset_ / end_, 0., 1.) : 0;
  if (options_.vertical)
    grip.setY(track.y() + part * (track.height() - grip.height()));
  else
    grip.setX(track.x() + part * (track.width() - grip.width()));
}

void DragStrip::slideTo(double offset, double seconds, platform::Ease ease) {
  glide(std::clamp(offset, 0., end_), seconds, ease, options_.rested);
}

void DragStrip::begin(const platform::TouchEvent& event) {
  const platform::Touch* touch = event.touch(event.currentTarget, platform::TouchPhase::Began);
  bool drags = finger_ != kNone && std::abs(travel_) > kTap;  // if it doesn't, the new finger takes over
  if (!touch || held || drags) return;
  if (event.currentTarget == this) stop();  // a tap on an arrow doesn't interrupt a slide
  finger_ = touch->id;
  from_ = event.currentTarget;
  start_ = index();
  travel_ = last_ = 0;
  // Follow the finger by the events of the stage, since the object under it may disappear.
  stage()->touched().add(base::handler(this, &DragStrip::follow));
}

void DragStrip::follow(const platform::TouchEvent& event) {
  for (const platform::Touch& touch : event.touches) {
    if (touch.id != finger_) continue;
    if (touch.phase == platform::TouchPhase::Moved) drag(along(touch.movement));
    if (touch.phase == platform::TouchPhase::Ended) letGo();
  }
}

void DragStrip::drag(double by) {
  if (by == 0) return;
  last_ = by;
  lastTime_ = platform::Clock::now();
  auto beyond = [after = options_.after](double way) { return way - std::clamp(way, -after, after); };
  double step = beyond(travel_ + by) - beyond(travel_);
  travel_ += by;
  if (std::abs(travel_) > kTap) {
    input::DisplayUtil::cancelPresses(this);
    input::DisplayUtil::cancelPresses(from_.get());
    stop();
  }
  if (step == 0 || glide_) return;
  setOffset(std::clamp(offset_ - step, -options_.pull, end_ + options_.pull));
}

void DragStrip::letGo() {
  finger_ = kNone;
  if (stage()) stage()->touched().remove(base::handler(this, &DragStrip::follow));
  if (glide_) return;  // this was a tap, and the tapped button has started a slide
  bool inside = offset_ > 0 && offset_ < end_;
  bool thrown = std::abs(travel_) > kTap && platform::Clock::now() - lastTime_ < kStill;
  double flung = thrown ? last_ * options_.fling : 0;
  bool steps = options_.step > 0 || options_.rest;
  if (!inside || std::abs(flung) <= (steps ? kFling : 0)) return rest();
  double target = std::clamp(offset_ - flung, -options_.pull, end_ + options_.pull);
  glide(target, 0.5, platform::ease::quadOut, [this] { rest(); });
  flung_ = true;
}

void DragStrip::rest() {
  double target = options_.rest ? options_.rest() : offset_;
  if (options_.step > 0) {
    int step = index();
    if (options_.turn > 0 && step == start_ && std::abs(travel_) > options_.turn) step += travel_ < 0 ? 1 : -1;
    target = step * options_.step;
  }
  slideTo(std::round(target), 0.2);
}

void DragStrip::glide(double offset, double seconds, platform::Ease ease, std::function<void()> then) {
  stop();
  if (offset == offset_) {
    if (then) then();
    return;
  }
  auto landed = [this, then = std::move(then)] {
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
