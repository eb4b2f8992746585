/*
 * Turns queued window input into touch events for a stage. `change` only queues; `deliver` takes
 * the queue, and `apply` updates the finger's touch unless `isIgnored` holds the change back.
 * `flush` sends the result through `sendEvent` at the end of a delivery, or earlier if a finger's
 * phase changes again. `interrupt` drops what is pending and ends the touches. Listeners may call
 * back into this code, so pending state is taken out before an event is sent.
 */
#include "platform/input/Touches.h"

#include <algorithm>
#include <cmath>

#include "base/Log.h"
#include "platform/time/Clock.h"

namespace platform {

// Weak, so the list doesn't keep objects alive. Expired entries stay until the next `onCreate`, so
// `of` has to test each one.
static std::vector<base::Weak<Touches>> all;

static void cancel(Touch& touch) {
  touch.phase = TouchPhase::Ended;
  touch.cancelled = true;
  touch.movement = {};
}

static bool isSamePlace(base::Point a, base::Point b) {
  constexpr double kMaxDistance = 25;
  return std::hypot(a.x - b.x, a.y - b.y) <= kMaxDistance;
}

void Touches::onCreate() {
  std::erase_if(all, [](const auto& each) { return !each; });
  all.push_back(this);
  if (stage_) stage_->touchesInterrupted().add(base::handler(this, &Touches::interrupt));
}

Touches* Touches::of(const Stage* stage) {
  const auto found = std::ranges::find_if(all, [&](const auto& each) { return each && each->stage_.get() == stage; });
  return found == all.end() ? nullptr : found->get();
}

void Touches::change(FingerId finger, Finger change, base::Point position) {
  queue_.push_back({finger, change, position});
}

void Touches::deliver() {
  // Emptied before the loop, so changes that a listener adds wait for the next delivery. Input is
  // checked for each change, since a listener may switch it off.
  auto queue = std::exchange(queue_, {});
  for (const Raw& raw : queue)
    if (stage_ && stage_->input()) apply(raw);
  flush();
}

// For example, with a view port at x = 100 that is 400 pixels wide and a stage 800 units wide,
// pixel 300 becomes (300 - 100) * 2 = 400.
base::Point Touches::toStage(base::Point position) const {
  double scaleX = stage_->stageWidth() / viewPort_.width, scaleY = stage_->stageHeight() / viewPort_.height;
  return {(position.x - viewPort_.x) * scaleX, (position.y - viewPort_.y) * scaleY};
}

void Touches::apply(const Raw& raw, bool isSwipe) {
  if (!isSwipe && isIgnored(raw)) return;
  const base::Point position = toStage(raw.position);
  auto known =
      std::find_if(touches_.begin(), touches_.end(), [&](const Touch& touch) { return touch.id == raw.finger; });
  bool isDown = known != touches_.end() && known->phase != TouchPhase::Hover && known->phase != TouchPhase::Ended;
  TouchPhase phase = raw.change == Finger::Down ? TouchPhase::Began
                     : raw.change == Finger::Up ? TouchPhase::Ended
                     : isDown                   ? TouchPhase::Moved
                                                : TouchPhase::Hover;
  if (phase == TouchPhase::Ended && !isDown) return;  // the touch began while input was off, or was cancelled
  // Several movements of a finger are sent as one event. If its phase changes, the event so far is sent first.
  bool isSent = std::find(changed_.begin(), changed_.end(), raw.finger) == changed_.end();
  bool isEndMissing = phase == TouchPhase::Began && isDown;  // the end of the previous touch was never reported
  if (!isSent && (isEndMissing || known->phase != phase)) {
    flush();
    // Start again with this change, since a listener may have ended the touch.
    if (stage_ && stage_->input()) apply(raw, isSwipe);
    return;
  }
  // The repeated `apply` finds the unsent end, flushes it and then begins a new touch, so
  // listeners get both an end and a beginning.
  if (isEndMissing) {
    cancel(*known);
    changed_.push_back(raw.finger);
    return apply(raw, isSwipe);
  }
  if (known == touches_.end()) known = touches_.insert(known, Touch{.id = raw.finger, .position = position});
  if (isSent) {
    // Movement counts from the last event: moves from 10 to 14 and then 20 in one frame give 20 -
    // 10 = 10.
    known->previous = known->position;
    changed_.push_back(raw.finger);
  }
  known->phase = phase;
  known->position = position;
  known->movement = position - known->previous;
  // A moving touch keeps the target of its press, even when the finger leaves that object.
  if (phase == TouchPhase::Began || phase == TouchPhase::Hover) known->target = stage_->hit(position);
  recognizeSecondTap(*known);
}

// A trembling finger often lands twice, the second time close to the first.
void Touches::recognizeSecondTap(Touch& touch) {
  if (touch.isForgotten || (touch.phase != TouchPhase::Began && touch.phase != TouchPhase::Ended)) return;
  // Lifting updates `last_` too, so the time runs from the lift to the next press: lifted at 1000
  // ms and pressed nearby at 1300, it is a second tap (300 <= 350). A third press isn't, because
  // of `wasSecondTap_`.
  const Place before = std::exchange(last_, {touch.position, Clock::now()});
  if (touch.phase == TouchPhase::Ended) return;
  touch.isSecondTap =
      !wasSecondTap_ && last_.time - before.time <= kDoubleTapMs && isSamePlace(before.position, last_.position);
  wasSecondTap_ = touch.isSecondTap;
}

void Touches::forget(FingerId finger) {
  // The mark keeps the lift of this touch from filling `last_` again after the reset below.
  for (Touch& touch : touches_) touch.isForgotten |= touch.id == finger;
  last_ = {};
}

void Touches::ignoreDoubleTap() {
  ignoredPlace_ = {last_.position, Clock::now() + kDoubleTapMs};
  interrupt();
}

bool Touches::ignoresTapAt(base::Point position) const {
  return Clock::now() < ignoredPlace_.time && isSamePlace(position, ignoredPlace_.position);
}

// Whether this change belongs to an ignored tap. If its finger has moved too far for a tap, the touch begins now.
bool Touches::isIgnored(const Raw& raw) {
  const base::Point position = toStage(raw.position);
  if (raw.change == Finger::Down) {
    if (!ignoresTapAt(position)) return false;
    // The time limit is only checked here. A finger that came down in time stays ignored until it
    // lifts or moves too far, however long it is held.
    ignored_ = raw;
    return true;
  }
  if (!ignored_ || ignored_->finger != raw.finger) return false;
  const base::Point offset = position - toStage(ignored_->position);
  if (std::hypot(offset.x, offset.y) <= kTapDistance) {
    if (raw.change == Finger::Up) ignored_.reset();
    return true;
  }
  // `true` skips this check, which could ignore the press again. The caller then goes on with the
  // current change.
  apply(*std::exchange(ignored_, std::nullopt), true);
  return !stage_ || !stage_->input();
}

void Touches::flush() {
  if (changed_.empty() || !stage_) return;
  TouchEvent event;
  for (Touch& touch : touches_) {
    bool changed = std::find(changed_.begin(), changed_.end(), touch.id) != changed_.end();
    if (!changed) {
      touch.phase = TouchPhase::Stationary;
      touch.movement = {};
    }
    if (!touch.target || touch.target->stage() != stage_.get()) touch.target = stage_.get();
    event.touches.push_back(touch);
  }
  changed_.clear();
  std::erase_if(touches_, [](const Touch& t) { return t.phase == TouchPhase::Ended || t.phase == TouchPhase::Hover; });
  sendEvent(event);
}

void Touches::interrupt() {
  if (isSending_) {
    isInterrupted_ = true;  // `sendEvent` calls this again once the current event is sent
    return;
  }
  queue_.clear();
  changed_.clear();
  ignored_.reset();
  TouchEvent event;
  event.touches = std::exchange(touches_, {});
  for (Touch& touch : event.touches) cancel(touch);
  if (!event.touches.empty()) sendEvent(event);
}

void Touches::sendEvent(TouchEvent& event) {
  struct Listener {
    base::Ref<DisplayObject> object;
    int depth;
  };
  // The list is complete before anything is sent, and its references keep objects alive that a
  // listener removes. Depth counts from the root: stage 1, panel 2, button 3, so the button comes
  // first.
  std::vector<Listener> listeners;
  for (const Touch& touch : event.touches) {
    int depth = 0;
    for (DisplayObject* at = touch.target.get(); at; at = at->parent()) ++depth;
    for (DisplayObject* at = touch.target.get(); at; at = at->parent(), --depth)
      if (std::none_of(listeners.begin(), listeners.end(), [&](auto& l) { return l.object == at; }))
        listeners.push_back({at, depth});
  }
  // The stage gets every event, even if the touched object has been removed. Code that follows a finger listens there.
  if (std::none_of(listeners.begin(), listeners.end(), [&](auto& l) { return l.object == stage_.get(); }))
    listeners.push_back({stage_.get(), 0});
  std::stable_sort(listeners.begin(), listeners.end(), [](auto& a, auto& b) { return a.depth > b.depth; });
  bool outermost = !std::exchange(isSending_, true);
  for (Listener& listener : listeners) {
    event.currentTarget = listener.object.get();
    base::guarded("touch", [&] { listener.object->sendTouch(event); });
  }
  if (!outermost) return;
  // Must be reset first, or `interrupt` would only set its mark again.
  isSending_ = false;
  if (std::exchange(isInterrupted_, false)) interrupt();
}

}  // namespace platform
