/*
 * Drops small colored papers through a rectangle, each with its own random color, start, drift,
 * turn and speed. `onCreate` schedules all drops at once, and every drop starts two tweens, one
 * for the fall and one for the fade that removes the paper. All timers and tweens are tied to the
 * view's scope. The empty view stays until its owner removes it.
 */
#include "game/effects/Confetti.h"

#include "base/Random.h"
#include "engine/core/Util.h"
#include "platform/display/Image.h"

namespace effects {

using platform::Tween;
namespace prop = platform::prop;

void Confetti::onCreate() {
  constexpr double kIntervalMs = 70;
  View::onCreate();
  setTouchable(false);
  // With a delay of 0 and 30 pieces, the last one starts after 29 * 70 = 2030 ms.
  for (int i = 0; i < count_; ++i) core::Util::callFunctionDelay(scope_, delay_ + i * kIntervalMs, [this] { drop(); });
}

void Confetti::drop() {
  static constexpr std::uint32_t kColors[] = {0xF4474F, 0xFFCB2E, 0x5FCA4A, 0x3FB6F5, 0xA063EA};
  constexpr double kWidth = 14, kHeight = 8, kSway = 60, kMaxTurn = 500, kFallSeconds = 1.8, kExtraSeconds = 0.9,
                   kFadeSeconds = 0.25;
  auto& random = base::Random::views();
  auto around = [&random](double most) { return (random.next() * 2 - 1) * most; };
  auto paper = base::make<platform::Quad>(kWidth, kHeight, kColors[random.below(int(std::size(kColors)))]);
  paper->setPivot(kWidth / 2, kHeight / 2);
  // The margin of `kSway` on both sides equals the largest drift, so the middle of a paper stays
  // inside `sky_`. This needs a `sky_` wider than 120.
  paper->setPosition(sky_.x + kSway + random.next() * (sky_.width - 2 * kSway), sky_.y);
  paper->setRotation(random.next() * 360);
  addChild(paper);
  double seconds = kFallSeconds + random.next() * kExtraSeconds;
  Tween::to(
      paper.get(), seconds,
      {{prop::x, paper->x() + around(kSway)},
       {prop::y, sky_.y + sky_.height},
       {prop::rotation, paper->rotation() + around(kMaxTurn)}},
      platform::ease::linear, {.life = scope_});
  // Starts 0.25 s before the fall ends, so the paper vanishes just as it reaches the bottom.
  Tween::to(
      paper.get(), kFadeSeconds, {{prop::alpha, 0}}, platform::ease::linear,
      {.life = scope_, .delay = seconds - kFadeSeconds, .completed = [paper] { paper->removeFromParent(true); }});
}

}  // namespace effects
