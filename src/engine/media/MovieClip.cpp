/*
 * Shows one of several container sprites at a time and moves through them in steps. `play`
 * connects `nextFrame` to the frame signal, `nextFrame` advances or wraps around, and `show` sets
 * the step and the visibility of the containers. Steps count from 0 inside the class, but frame
 * numbers from 1 outside.
 */
#include "engine/media/MovieClip.h"

#include <algorithm>

namespace media {

// Until this has run, the entries of `frames_` are null, and `addObjToFrame` drops its object.
void MovieClip::onCreate() {
  Sprite::onCreate();
  for (auto& frame : frames_) addChild(frame = base::make<Sprite>());
  show(0);
}

void MovieClip::show(int step) {
  // With 3 frames and a repeat of 2 there are 6 steps, and step 3 shows the second frame. A clip
  // without frames stays at step 0.
  step_ = std::clamp(step, 0, std::max(0, totalFrames() - 1));
  for (std::size_t i = 0; i < frames_.size(); ++i) frames_[i]->setVisible(int(i) == step_ / repeat_);
}

void MovieClip::play() {
  playing_ = true;
  frame().add(base::handler(this, &MovieClip::nextFrame));  // only sent while the clip is on the stage
}

void MovieClip::stop() {
  playing_ = false;
  frame().remove(base::handler(this, &MovieClip::nextFrame));
}

void MovieClip::gotoAndPlay(int frame) {
  show(frame - 1);
  play();
}
void MovieClip::gotoAndStop(int frame) {
  show(frame - 1);
  stop();
}

void MovieClip::nextFrame() {
  if (step_ + 1 >= totalFrames()) {
    // The callback is taken out before it is called, so it runs once and can itself set a new one.
    // The clip then stays on its last step until the next call, which finds no callback and starts
    // over.
    if (Callback complete = std::exchange(complete_, nullptr))
      complete();
    else
      show(0);
    return;
  }
  show(step_ + 1);
  if (step_ == processStep_)
    if (Callback process = std::exchange(process_, nullptr)) process();
}

platform::DisplayObject* MovieClip::childByName(std::string_view name) const {
  Sprite* shown = frameAt(currentFrame());
  return shown ? shown->childByName(name) : nullptr;
}

Sprite* MovieClip::frameAt(int frame) const {
  if (frames_.empty()) return nullptr;
  return frames_[std::size_t(std::clamp((frame - 1) / repeat_, 0, int(frames_.size()) - 1))].get();
}

void MovieClip::addObjToFrame(const base::Ref<platform::DisplayObject>& object, int frame, double x, double y) {
  Sprite* target = frameAt(frame);
  if (!object || !target) return;
  object->setPosition(x, y);
  target->addChild(object);
}

void MovieClip::goStartToEndThenDo(Callback complete, Callback process, int processFrame) {
  int last = std::max(0, totalFrames() - 1);
  complete_ = std::move(complete);
  process_ = std::move(process);
  // With 6 steps, `last` is 5 and the default is step 2. A larger `processFrame` is lowered to the
  // last step, so `process` isn't lost.
  processStep_ = std::min(processFrame >= 0 ? processFrame : last / 2, last);
  show(0);
  play();
}

void MovieClip::goStartToEndThenStopDo(bool isEndRemoved, Callback complete, Callback process, int processFrame) {
  goStartToEndThenDo(
      [this, isEndRemoved, complete = std::move(complete)] {
        // Keeps the clip alive until the end of this function, even if `complete` or the removal
        // releases the last other reference.
        base::Ref<MovieClip> self(this);
        stop();
        if (complete) complete();
        if (isEndRemoved) removeFromParent();
      },
      std::move(process), processFrame);
}

void MovieClip::dispose() {
  if (disposed()) return;
  stop();
  complete_ = process_ = nullptr;
  for (auto& frame : std::exchange(frames_, {})) VexelUtil::removeAllChild(frame.get());
  Sprite::dispose();
}

}  // namespace media
