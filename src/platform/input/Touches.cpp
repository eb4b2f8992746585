#include "platform/input/Touches.h"

#include <algorithm>
#include <cmath>

#include "base/Log.h"
#include "platform/time/Clock.h"

namespace platform {

static void cancel(Touch& touch) {
  touch.phase = TouchPhase::Ended;
  touch.cancelled = true;
  touch.movement = {};
}

void Touches::onCreate() {
  if (stage_) stage_->touchesInterrupted().add(base::handler(this, &Touches::interrupt));
}

void Touches::change(FingerId finger, Finger change, base::Point position) {
  queue_.push_back({finger, change, position});
}

void Touches::deliver() {
  auto queue = std::exchange(queue_, {});
  for (const Raw& raw : queue)
    if (stage_ && stage_->input()) apply(raw);
  flush();
}

void Touches::apply(const Raw& raw) {
  double scaleX = stage_->stageWidth() / viewPort_.width, scaleY = stage_->stageHeight() / viewPort_.height;
  base::Point position{(raw.position.x - viewPort_.x) * scaleX, (raw.position.y - viewPort_.y) * scaleY};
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
    if (stage_ && stage_->input()) apply(raw);
    return;
  }
  if (isEndMissing) {
    cancel(*known);
    changed_.push_back(raw.finger);
    return apply(raw);
  }
  if (known == touches_.end()) known = touches_.insert(known, Touch{.id = raw.finger, .position = position});
  if (isSent) {
    known->previous = known->position;
    changed_.push_back(raw.finger);
  }
  known->phase = phase;
  known->position = position;
  known->movement = position - known->previous;
  if (phase == TouchPhase::Began || phase == TouchPhase::Hover) known->target = stage_->hit(position);
  recognizeSecondTap(*known);
}

// A trembling finger often lands twice, the second time a little beside the first.
void Touches::recognizeSecondTap(Touch& touch) {
  constexpr double kMaxMs = 350, kMaxDistance = 25;
  const double now = Clock::now();
  if (touch.phase == TouchPhase::Began && lift_) {
    const base::Point offset = touch.position - lift_->position;
    touch.isSecondTap = now - lift_->time <= kMaxMs && std::hypot(offset.x, offset.y) <= kMaxDistance;
  } else if (touch.phase == TouchPhase::Ended) {
    lift_.reset();
    if (!touch.isSecondTap) lift_ = {touch.position, now};
  }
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
  isSending_ = false;
  if (std::exchange(isInterrupted_, false)) interrupt();
}

}  // namespace platform
