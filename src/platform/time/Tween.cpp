/*
 * Keeps a list of running tweens and moves them along whenever `advance` is called. `step` turns
 * elapsed time into a share of the way, the ease bends that share, and `setMembers` writes the
 * result to the object; a tween that runs its full time ends through `finish`. Ending only sets
 * `over_`: the list itself shrinks at the end of an outermost `advance`, so callbacks can start
 * and stop tweens in the middle of a pass.
 */
#include "platform/time/Tween.h"

#include <algorithm>
#include <vector>

#include "base/Log.h"
#include "base/Numbers.h"
#include "platform/time/AnimationClock.h"

namespace platform {

namespace ease {

double quadOut(double t) { return t * (2 - t); }
double linear(double t) { return t; }

constexpr double kOvershoot = 1.70158;
// Dips below 0 first: t = 0.5 gives 0.25 * (1.35079 - 1.70158), about -0.088, so the member starts
// by moving away from its end value.
double backIn(double t) { return t * t * ((kOvershoot + 1) * t - kOvershoot); }
double backOut(double t) { return 1 - backIn(1 - t); }

// Four parabolas that meet at 1, because kStretch is 2.75 squared. Between the bounces the value
// falls back to 0.75, 0.9375 and 0.984375.
double bounceOut(double t) {
  constexpr double kStretch = 7.5625;
  if (t < 1 / 2.75) return kStretch * t * t;
  if (t < 2 / 2.75) {
    t -= 1.5 / 2.75;
    return kStretch * t * t + 0.75;
  }
  if (t < 2.5 / 2.75) {
    t -= 2.25 / 2.75;
    return kStretch * t * t + 0.9375;
  }
  t -= 2.625 / 2.75;
  return kStretch * t * t + 0.984375;
}

double elasticOut(double t) {
  // The formula alone would give about 1.0005 at t = 1, because the swing hasn't quite died out by
  // then.
  if (t <= 0 || t >= 1) return t <= 0 ? 0 : 1;
  constexpr double kPeriod = 0.3;
  return std::pow(2, -10 * t) * std::sin((t - kPeriod / 4) * 2 * base::kPi / kPeriod) + 1;
}

}  // namespace ease

namespace {

std::vector<base::Ref<Tween>> running;  // in order of creation
int iterationDepth = 0;  // depth of nested `eachRunning` calls; tweens are only removed from the list while it is 0

template <class Function>
void eachRunning(Function&& function) {
  ++iterationDepth;
  // The end is fixed beforehand, so tweens that `function` adds wait for the next pass. Adding can
  // also move the list's storage, hence the index and the counted reference.
  for (std::size_t i = 0, end = running.size(); i < end; ++i) {
    base::Ref<Tween> tween = running[i];
    function(*tween);
  }
  --iterationDepth;
}

}  // namespace

Tween::Tween(base::Object* object, double seconds, std::initializer_list<EndValue> ends, Ease ease, Options options)
    : object_(object),
      animated_(dynamic_cast<Animated*>(object)),
      options_(std::move(options)),
      ease_(ease),
      seconds_(seconds) {
  tracks_.reserve(ends.size());
  for (const EndValue& end : ends) tracks_.push_back({end.member, 0, end.value});
}

base::Ref<Tween> Tween::to(
    base::Object* object, double seconds, std::initializer_list<EndValue> ends, Ease ease, Options options) {
  auto tween = base::make<Tween>(object, seconds, ends, ease, std::move(options));
  if (!object) {
    tween->over_ = true;
    return tween;
  }
  if (tween->options_.replaceAll) stopAll(object);
  running.push_back(tween);
  // With `from`, the object gets the given values immediately, even if there is a delay.
  if (tween->options_.from || tween->options_.delay <= 0) tween->begin();
  return tween;
}

void Tween::begin() {
  begun_ = true;
  eachRunning([&](Tween& other) {
    // A tween still waiting for its delay keeps its members; it takes them over itself when it
    // begins.
    if (&other == this || other.over_ || !other.begun_ || !(other.object_ == object_)) return;
    std::erase_if(other.tracks_, [&](const Track& theirs) {
      return std::any_of(
          tracks_.begin(), tracks_.end(), [&](const Track& mine) { return mine.member == theirs.member; });
    });
    if (other.tracks_.empty()) other.over_ = true;
  });
  base::Ref<base::Object> object = object_.lock();
  for (Track& track : tracks_) {
    track.start = track.member->get(*object);
    if (options_.from) {
      std::swap(track.start, track.end);
      track.member->set(*object, track.start);
    }
  }
}

void Tween::step(double seconds) {
  if (over()) {
    over_ = true;
    return;
  }
  // Returns before time is added, so a frozen object's tween later resumes where it stood, delay
  // included.
  if (animated_ && animated_->isFrozen()) return;
  elapsed_ += seconds;
  double time = elapsed_ - options_.delay;
  if (time < 0) return;
  if (!begun_) begin();
  double progress = seconds_ > 0 ? time / seconds_ : 1;
  if (options_.endless) {
    // Odd legs run backward: a progress of 1.25 gives a share of 0.75, and 2.5 gives 0.5.
    double leg = std::fmod(progress, 2);
    setMembers(ease_(leg > 1 ? 2 - leg : leg));
  } else if (progress < 1) {
    setMembers(ease_(progress));
  } else {
    finish();
    return;
  }
  if (options_.updated && !over()) options_.updated();
}

void Tween::setMembers(double share) {
  base::Ref<base::Object> object = object_.lock();
  // A setter may stop this tween, or start another one that takes over some of its members.
  for (std::size_t i = 0; i < tracks_.size() && !over_; ++i) {
    Track track = tracks_[i];
    // At a share of 1 the end value is set directly, since the sum could miss it by a rounding
    // error.
    track.member->set(*object, share == 1 ? track.end : track.start + (track.end - track.start) * share);
  }
}

void Tween::finish() {
  if (!begun_) begin();
  setMembers(1);
  if (over()) return;
  if (options_.updated) options_.updated();
  if (over()) return;
  // Set before the callback, so that `isMoving` no longer counts this tween there and
  // `completeAll` can't finish it twice.
  over_ = true;
  if (options_.completed) options_.completed();
}

void Tween::stop() { over_ = true; }

void Tween::stopAll(base::Object* object) {
  eachRunning([&](Tween& tween) {
    if (tween.object_.get() == object) tween.over_ = true;
  });
}

void Tween::completeAll(base::Object* object) {
  // Keeps the object alive while setters and callbacks run, even if they drop the last other
  // reference.
  base::Ref<base::Object> kept(object);
  eachRunning([&](Tween& tween) {
    if (tween.object_.get() == object && !tween.over()) base::guarded("tween", [&] { tween.finish(); });
  });
}

bool Tween::isMoving(const base::Object* object) {
  return std::any_of(running.begin(), running.end(), [&](const base::Ref<Tween>& tween) {
    return tween->object_.get() == object && !tween->over();
  });
}

// The list is already empty when the tweens are destroyed, so destructors that call back into this
// class find nothing to visit.
void Tween::forgetAll() { std::exchange(running, {}); }

void Tween::advance(double seconds) {
  eachRunning([&](Tween& tween) { base::guarded("tween", [&] { tween.step(seconds); }); });
  if (iterationDepth) return;
  // Destroying a tween can start or stop others, so the ended ones are moved out of the list first.
  auto dead = std::stable_partition(
      running.begin(), running.end(), [](const base::Ref<Tween>& tween) { return !tween->over_; });
  std::vector<base::Ref<Tween>> ended(std::make_move_iterator(dead), std::make_move_iterator(running.end()));
  running.erase(dead, running.end());
}

}  // namespace platform
