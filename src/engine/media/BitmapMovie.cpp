/*
 * Plays animations in two layers. The clip turns elapsed seconds into a frame index and runs frame
 * callbacks in `advanceTime`; the movie owns the clip and puts it on the `AnimationClock` or takes
 * it off. The clip is created in `init`, when the first frames arrive, so the movie has to work
 * without one until then. Callbacks may change the movie while they run, which the order of steps
 * in the clip allows for.
 */
#include "engine/media/BitmapMovie.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "platform/time/Timers.h"

namespace media {

using base::truncate;

const BitmapMovieClip::Frames& BitmapMovieClip::noFrames() {
  static const Frames none;
  return none;
}

// An empty animation is stored as null, so wherever `animation_` is set there is at least one
// frame. Callbacks are dropped, since their indexes belong to the old frames. The delay stays.
void BitmapMovieClip::setFrames(AnimationRes animation) {
  animation_ = animation && !animation->frames.empty() ? std::move(animation) : nullptr;
  callbacks_.clear();
  time_ = 0;
  current_ = 0;
  stop();
  setTexture(animation_ ? frames()[0] : nullptr);
  fitToTexture();
}

BitmapData* BitmapMovieClip::currentBitmapFrameInfo() const {
  return current_ < numFrames() ? frames()[std::size_t(current_)].get() : nullptr;
}

void BitmapMovieClip::setDelay(double milliseconds) {
  if (!(milliseconds > 0)) return;
  // `time_` is scaled by the new duration over the old one, so this must come before the duration
  // changes. At frame 3, going from 40 to 20 ms turns 0.12 s into 0.06 s, still the start of frame
  // 3.
  time_ *= milliseconds / 1000 / frameDuration_;
  frameDuration_ = milliseconds / 1000;
}

void BitmapMovieClip::gotoFrame(int index) {
  if (!animation_) return;
  current_ = std::clamp(index, 0, numFrames() - 1);
  time_ = current_ * frameDuration_;
  show();
}

void BitmapMovieClip::nextFrame() { gotoFrame(current_ + 1 < numFrames() ? current_ + 1 : 0); }

// The size of the clip doesn't need an update: all frames of an animation have the same untrimmed size.
void BitmapMovieClip::show() {
  if (animation_) setTexture(frames()[std::size_t(current_)]);
}

void BitmapMovieClip::setFrameFunc(int index, Callback callback) {
  if (index < 0 || index >= numFrames()) throw std::out_of_range("Invalid frame id");
  // A frame has at most one callback: a new one replaces the old, and an empty one only removes
  // it.
  std::erase_if(callbacks_, [&](auto& entry) { return entry.first == index; });
  if (callback) callbacks_.emplace_back(index, std::move(callback));
}

bool BitmapMovieClip::hasCallback(int index) const {
  return std::ranges::any_of(callbacks_, [&](auto& entry) { return entry.first == index; });
}

bool BitmapMovieClip::runCallback(int index) {
  auto found = std::find_if(callbacks_.begin(), callbacks_.end(), [&](auto& entry) { return entry.first == index; });
  if (found == callbacks_.end()) return false;
  // The callback leaves the list before it runs, because it may clear the list or register a new
  // callback.
  Callback callback = std::move(found->second);
  callbacks_.erase(found);
  callback();
  return true;
}

// Starts one frame early, because callbacks run on arrival at their frame: a start of 3 shows
// frame 2 first. A start of 0 begins at frame 0 itself, so a callback there waits for the next
// round, unless it is the only frame.
void BitmapMovieClip::gotoThenDo(int startFrame, int endFrame, int funcFrame, Callback complete, Callback process) {
  if (!animation_) return;
  int count = numFrames(), last = count - 1;
  auto clamped = [&](int frame) { return frame > count ? last : std::max(frame, 0); };
  int start = clamped(startFrame);
  int end = start >= endFrame ? start : clamped(endFrame);
  setFrameFunc(std::clamp(funcFrame, start, end), std::move(process));
  setFrameFunc(end, std::move(complete));
  gotoFrame(start - 1);
  play();
}

void BitmapMovieClip::goStartToEndThenDo(Callback complete, Callback process, int processFrame) {
  int last = numFrames() - 1;
  gotoThenDo(0, last, processFrame > -1 ? processFrame : last / 2, std::move(complete), std::move(process));
}

void BitmapMovieClip::advanceTime(double seconds) {
  if (!animation_) return;
  int last = numFrames() - 1;
  // Runs a callback on the last frame if the clip was sent there directly, even while it is
  // stopped. The step ends here, because the callback may have replaced the animation that `last`
  // belongs to.
  if (current_ == last && runCallback(last)) return;
  int before = current_;
  if (!playing_ || !(seconds > 0)) return;
  // After a long step, skip the frames that are over. But don't pass the last frame if a callback waits for it.
  double total = frameDuration_ * numFrames();
  time_ += seconds;
  // With ten frames of 0.04 s, a time of 1.05 becomes 0.25 + 0.4 = 0.65. One full round is kept,
  // so the loop still reaches the last frame and a callback waiting there.
  if (time_ >= 2 * total) time_ = std::fmod(time_, total) + total;
  while (time_ >= (current_ + 1) * frameDuration_) {
    if (current_ == last) {
      // The extra time stays in `time_`, so the next step catches up if the callback lets playback
      // go on.
      if (hasCallback(last)) break;
      time_ -= total;
      current_ = 0;
    } else {
      ++current_;
    }
  }
  if (current_ == before) return;
  // Run the callback before showing the frame, since it may go to another frame or replace the animation.
  runCallback(current_);
  show();
}

void BitmapMovie::onCreate() {
  Sprite::onCreate();
  if (initialFrames_) init(std::exchange(initialFrames_, nullptr));
}

void BitmapMovie::init(AnimationRes frames) {
  addedToStage().add(base::handler(this, &BitmapMovie::updatePlayStatus));
  removedFromStage().add(base::handler(this, &BitmapMovie::updatePlayStatus));
  clip_ = base::make<BitmapMovieClip>();
  clip_->setFrames(std::move(frames));
  clip_->play();
  addChildAt(clip_, 0);
}

// Brings the clip in line with `playing_`. `setFrames` stops only the clip, so a movie still
// marked as playing resumes at the next `play` or stage change.
void BitmapMovie::updatePlayStatus() {
  if (!clip_) return;
  if (playing_) {
    clip_->play();
    platform::AnimationClock::add(clip_.get());
  } else {
    clip_->stop();
    platform::AnimationClock::remove(clip_.get());
  }
}

void BitmapMovie::play() {
  playing_ = true;
  updatePlayStatus();
}
void BitmapMovie::stop() {
  playing_ = false;
  updatePlayStatus();
}

void BitmapMovie::nextFrame() {
  if (clip_) clip_->nextFrame();
}
void BitmapMovie::gotoFrame2(int frame) {
  if (clip_) clip_->gotoFrame(frame - 1);
}
void BitmapMovie::gotoAndPlay(int frame) {
  gotoFrame2(frame);
  play();
}
void BitmapMovie::gotoAndStop(int frame) {
  gotoFrame2(frame);
  stop();
}

void BitmapMovie::gotoThenDo(int startFrame, int endFrame, int funcFrame, Callback complete, Callback process) {
  if (!clip_) return;
  clip_->gotoThenDo(startFrame, endFrame, funcFrame, std::move(complete), std::move(process));
  play();
}

void BitmapMovie::goStartToEndThenDo(Callback complete, Callback process, int processFrame) {
  if (!clip_) return;
  clip_->goStartToEndThenDo(std::move(complete), std::move(process), processFrame);
  play();
}

void BitmapMovie::goStartToEndThenStopDo(bool isEndRemoved, Callback complete, Callback process, int processFrame) {
  goStartToEndThenDo(
      [this, isEndRemoved, complete = std::move(complete)] {
        // The clip stores this callback and the movie owns the clip, so capturing a `Ref` would
        // form a cycle. `self` keeps the movie alive during `complete` and until the timer fires.
        // Since `stop` comes first, `complete` can start the movie again.
        base::Ref<BitmapMovie> self(this);
        stop();
        if (complete) complete();
        if (isEndRemoved) platform::Timers::set(base::Scope::program(), timerDelay(), [self] { self->dispose(); });
      },
      std::move(process), processFrame);
}

void BitmapMovie::clearFrameFunc() {
  if (clip_) clip_->clearFrameFunc();
}

double BitmapMovie::timerDelay() const { return clip_ ? clip_->delay() : 0; }
void BitmapMovie::setTimerDelay(double milliseconds) {
  if (clip_) clip_->setDelay(milliseconds);
}

std::optional<base::Point> BitmapMovie::relativeOffsetPt() const {
  if (!clip_) return std::nullopt;
  return base::Point{clip_->x(), clip_->y()};
}
void BitmapMovie::setRelativeOffsetPt(std::optional<base::Point> offset) {
  if (clip_ && offset) clip_->setPosition(offset->x, offset->y);
}

base::Point BitmapMovie::totalOffsetPt() const {
  if (!clip_) return {};
  BitmapData* frame = currentBitmapFrameInfo();
  base::Rect border = frame && frame->frame() ? *frame->frame() : base::Rect();
  return {double(truncate(border.x + clip_->x())), double(truncate(border.y + clip_->y()))};
}

int BitmapMovie::realWidth() const {
  BitmapData* frame = currentBitmapFrameInfo();
  return frame ? truncate(frame->width()) : 0;
}
int BitmapMovie::realHeight() const {
  BitmapData* frame = currentBitmapFrameInfo();
  return frame ? truncate(frame->height()) : 0;
}

base::Point BitmapMovie::getRealCenterPoint(double offsetX, double offsetY, double divideX, double divideY) const {
  base::Point offset = relativeOffsetPt().value_or(base::Point());
  return {
      double(truncate(offset.x + realWidth() * divideX + offsetX)),
      double(truncate(offset.y + realHeight() * divideY + offsetY))};
}

// An existing clip takes any frames, even null. Without a clip, null has no effect, and a disposed
// movie doesn't get a new clip.
void BitmapMovie::setFrameInfo(AnimationRes frames) {
  if (clip_)
    clip_->setFrames(std::move(frames));
  else if (frames && !disposed())
    init(std::move(frames));
}

void BitmapMovie::setSmoothing(bool smooth) {
  if (clip_) clip_->setSmoothing(smooth);
}

void BitmapMovie::recycle() {
  stop();
  setPosition(0, 0);
  setScale(1);
  setAlpha(1);
  setRotation(0);
  if (clip_) clip_->setFrames(nullptr);
}

void BitmapMovie::dispose() {
  if (disposed()) return;
  // Has to come while `clip_` is set, or the clip would stay on the clock.
  stop();
  if (clip_) clip_->setFrames(nullptr);
  clip_ = nullptr;
  Sprite::dispose();
}

void BitmapMovie_Timer::init(AnimationRes frames) {
  // The constructor's delay isn't used if the first frames come from `setResInfo`, or if they have a delay of their
  // own.
  bool constructed = !resInfo_;
  if (constructed) resInfo_ = frames;
  // Creates the clip, without which the delay and offset below would have no effect. `frames` must
  // not be null.
  BitmapMovie::init(frames);
  if (constructed) setTimerDelay(constructorDelay_);
  apply(*frames);
}

void BitmapMovie_Timer::apply(const Animation& animation) {
  setRelativeOffsetPt(animation.offset);
  if (animation.delay) setTimerDelay(*animation.delay);
}

void BitmapMovie_Timer::setResInfo(AnimationRes info) {
  // Stored first, because `init` checks `resInfo_`. `apply` serves an existing clip; for the first
  // frames it does nothing, and `init` calls it again.
  resInfo_ = info;
  if (info) apply(*info);
  setFrameInfo(std::move(info));
}

int BitmapMovie_Timer::getActionLabelFrame(std::string_view label) const {
  // Labels count frames from 1, so a label at frame 5 gives 4. The first of several equal labels
  // wins.
  if (labels_ && !label.empty())
    for (const Animation::Label& one : labels_->labels)
      if (one.name == label) return one.frame - 1;
  return -1;
}

void BitmapMovie_Timer::goStartToEndThenDoByLabel(
    Callback complete, Callback process, std::string_view processLabel, int processFrameOffset) {
  // Without a label and an offset the sum is -1, which selects the middle frame.
  goStartToEndThenDo(std::move(complete), std::move(process), getActionLabelFrame(processLabel) + processFrameOffset);
}

void BitmapMovie_Timer::recycle() {
  resInfo_ = nullptr;
  BitmapMovie::recycle();
}

}  // namespace media
