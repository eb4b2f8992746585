/*
 * Loads a skeleton by key, and registers the figure with the shared `AnimationClock`, which drives
 * it between `play` and `stop`. Requests for actions that arrive before `figure_` exists are
 * dropped, not stored.
 */
#include "game/common/SpineFigure.h"

namespace common {

using platform::AnimationClock;

void SpineFigure::onCreate() {
  View::onCreate();
  table_.getSingleData(scope_, key_, [this](const base::Ref<platform::SkeletonData>* data) {
    if (!data) return;
    figure_ = base::make<platform::SkeletonAnimation>(*data, platform::SkeletonMix(mixSeconds_));
    // Goes to the bottom, so that children added while it was loading stay above it.
    addChildAt(figure_, 0);
    play();
    onLoaded();
  });
}

void SpineFigure::play() {
  if (figure_) AnimationClock::add(figure_.get());
}
void SpineFigure::stop() {
  if (figure_) AnimationClock::remove(figure_.get());
}

void SpineFigure::loop(const char* action) {
  if (!figure_) return;
  // Also drops actions that are still queued by `once` or `then`.
  figure_->clearTracks();
  figure_->setAnimation(action, true);
}

void SpineFigure::hold(const char* action) {
  if (!figure_) return;
  figure_->clearTracks();
  figure_->setAnimation(action, false);
}

void SpineFigure::once(const char* action) {
  hold(action);
  if (figure_) figure_->addAnimation(idle_, true);
}

void SpineFigure::then(const char* action, double delay) {
  if (figure_) figure_->addAnimation(action, false, delay);
}

void SpineFigure::onDisposed() {
  // The clock was given a plain pointer, so the figure must leave it before the reference is
  // dropped.
  stop();
  figure_ = nullptr;
}

}  // namespace common
