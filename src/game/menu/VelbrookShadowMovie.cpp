/*
 * Walks a figure back and forth within the "walk" box of a drawing, starting at its right end. A
 * timer switches `isWalking_` on and off, and the tick handler moves the figure only while it is
 * set.
 */
#include "game/menu/VelbrookShadowMovie.h"

#include "base/Random.h"

namespace menu {

VelbrookShadowMovie::VelbrookShadowMovie(const resources::Drawing& drawing)
    : SpineFigure(resources::DataPatientMovieResource, 100, 0.1, "SiKaoForStill"), path_(drawing.at("walk").box) {}

void VelbrookShadowMovie::onCreate() {
  SpineFigure::onCreate();
  name = "doctor";
  setTouchable(false);
  setPosition(path_.x + path_.width, path_.y);
  constexpr int kDecisionIntervalMs = 5000;
  core::TickTimerManager::add(base::handler(this, &VelbrookShadowMovie::decide), kDecisionIntervalMs);
  core::TickManager::instance().addEventListener(base::handler(this, &VelbrookShadowMovie::walk));
}

void VelbrookShadowMovie::decide() {
  constexpr int kStopPercent = 30;
  auto& random = base::Random::views();
  // Numbers from 0 to 29 stop a walking figure. A standing one always walks on at the next
  // decision.
  if (isWalking_ && random.below(100) >= kStopPercent) return;
  isWalking_ = !isWalking_;
  if (isWalking_) return loop(kWalk);
  once(random.below(2) ? "XiuXian" : "SiKao");
}

void VelbrookShadowMovie::walk(const core::TickEvent& event) {
  constexpr double kSpeed = 50;  // px/s
  if (!isWalking_) return;
  double x = this->x() + (isFacingLeft_ ? -1 : 1) * kSpeed * event.interval / 1000;
  setX(std::clamp(x, path_.x, path_.x + path_.width));
  // The two differ only if the step was clamped, so the figure has reached an end and must turn.
  if (x == this->x()) return;
  isFacingLeft_ = !isFacingLeft_;
  setScaleX(-scaleX());
}

}  // namespace menu
