/*
 * Moves the clock, then runs due timers and delivers requests, and then sends `frame` before
 * tweens and animations advance. So the code that runs in a step sees its new time.
 */
#include "platform/loop/Loop.h"

#include "base/Log.h"
#include "platform/files/Request.h"
#include "platform/files/Store.h"
#include "platform/time/AnimationClock.h"
#include "platform/time/Clock.h"
#include "platform/time/Timers.h"
#include "platform/time/Tween.h"

namespace platform {

void Loop::runOnce(double milliseconds) {
  // Declared first, so it is destroyed last and covers the changes of the whole step.
  Store::BatchWrite saves;
  Clock::step(milliseconds);
  deliver();
  advance(milliseconds / 1000);
}

void Loop::deliver() {
  Timers::runDue();
  if (Clock::steppedByHand()) Request::finishBackgroundWork();  // waits for file reads, so that every run is the same
  Request::deliver();
}

void Loop::advance(double seconds, bool tweens, bool animations) {
  base::guarded("frame", [] { frame().send(); });
  if (tweens) Tween::advance(seconds);
  if (animations) AnimationClock::advance(seconds);
}

base::Signal<>& Loop::frame() {
  static base::Signal<> signal;
  return signal;
}

}  // namespace platform
