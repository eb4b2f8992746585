#include "rules/board/SunshineManager.h"

namespace board {
namespace {

constexpr double kGravity = 800;                        // px/s²
constexpr double kSinkingSpeed = 30;                    // px/s, while sinking slowly
constexpr double kLowestY = 600;                        // where a sun stays, so that slow players can still tap it
constexpr int kLifeSeconds = 10, kSkyLifeSeconds = 15;  // seconds that a sun sinks before it expires

struct Burst {
  int chance;  // in 1/10,000; either all `count` suns appear or none
  int count;
  ModelSunshine::Type type;
};
constexpr Burst kBursts[] = {
    {4000, 1, ModelSunshine::Small},   // Stripe
    {6000, 1, ModelSunshine::Small},   // LType
    {10000, 1, ModelSunshine::Small},  // Colorful
    {10000, 5, ModelSunshine::Big},    // Five
};

}  // namespace

// Suns from gems fade to half their opacity during the second half of their life.
double ModelSunshine::alpha() const {
  if (!isFromGem_ || taken_) return 1;
  return std::min(1., (kLifeSeconds - age_ / 1000. + 5) / kLifeSeconds);
}

void ModelSunshine::tick(int milliseconds) {
  double seconds = milliseconds / 1000.;
  // A sun from a gem first jumps up, and falls back to where it started.
  if (!taken_ && isFromGem_ && position_.y <= startY_) {
    velocity_.y += kGravity * seconds;
    position_ = position_ + velocity_ * seconds;
    position_.x = std::max(position_.x, 50.);
    return;
  }
  age_ += milliseconds;
  if (taken_) return;
  position_.y = std::min(position_.y + kSinkingSpeed * seconds, kLowestY);
  gone_ |= age_ >= (isFromGem_ ? kLifeSeconds : kSkyLifeSeconds) * 1000;
}

void SunshineManager::tick(int milliseconds) {
  for (std::size_t i = 0; i < suns_.size(); ++i) {
    ModelSunshine& sun = *suns_[i];
    sun.tick(milliseconds);
    if (!sun.taken_ || sun.age_ < ModelSunshine::kFlight) continue;
    sun.gone_ = true;
    arena_.addSun(sun.type == ModelSunshine::Small);
    arena_.send(SYNC_SUNSHINE_ADD_MP);
  }
  std::erase_if(suns_, [](const base::Ref<ModelSunshine>& sun) { return sun->isGone(); });
}

void SunshineManager::take(ModelSunshine& sun) {
  if (sun.taken_ || sun.gone_) return;
  sun.taken_ = true;
  sun.age_ = 0;
}

void SunshineManager::end() {
  for (const auto& sun : suns_) sun->gone_ = !sun->taken_;
}

void SunshineManager::makeSlowFallSunshine() {
  double x = GemCoord::INIT_X + arena_.random.below(GemCoord::colMax * GemCoord::GAP_X);
  add(ModelSunshine::Big, {x, -40}, {}, false);
}

void SunshineManager::hangSun(base::Point at) { add(ModelSunshine::Big, at, {}, false); }

void SunshineManager::makeBombOutSunshine(Cell cell, Source source) {
  const Burst& burst = kBursts[source];
  if (arena_.random.below(10000) >= burst.chance) return;
  for (int i = 0; i < burst.count; ++i) {
    double sideways = 35 + arena_.random.next() * 150;
    if (arena_.random.next() <= .5) sideways = -sideways;
    add(burst.type, GemCoord::getStandLocFromCoord(cell), {sideways, -400 + arena_.random.next() * 100}, true);
  }
}

void SunshineManager::add(ModelSunshine::Type type, base::Point at, base::Point velocity, bool isFromGem) {
  suns_.push_back(base::make<ModelSunshine>(type, at, velocity, isFromGem));
  arena_.send(SYNC_MODEL_SUNSHINE_VIEW_ADDED, *suns_.back());
}

}  // namespace board
