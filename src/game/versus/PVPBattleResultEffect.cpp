/*
 * Shows one banner at a time in the middle of the stage and reports once when its entrance is
 * over. `show` replaces the banner in `current`, `onCreate` loads the picture and picks an
 * entrance, and both entrances end in `finishEntrance`. `hide` fades out whatever `current` points
 * to.
 */
#include "game/versus/PVPBattleResultEffect.h"

#include "engine/core/Util.h"
#include "engine/resources/AssetTables.h"
#include "game/effects/Confetti.h"

namespace versus {

using platform::Tween;
namespace ease = platform::ease;
namespace prop = platform::prop;

static base::Weak<PVPBattleResultEffect> current;

void PVPBattleResultEffect::show(Banner banner, Entrance entrance, Done entered) {
  auto* stage = platform::Stage::current();
  if (current) current->dispose();
  auto effect = base::make<PVPBattleResultEffect>(banner, entrance, std::move(entered));
  if (!stage || effect->disposed()) return;
  current = effect.get();
  media::VexelUtil::put(*stage, effect, {stage->stageWidth() / 2, stage->stageHeight() / 2});
}

void PVPBattleResultEffect::hide(Done gone) {
  // With no banner to fade, the caller still gets its answer, at once. `gone` must hold a
  // function, unlike `entered`, which may be empty.
  if (!current) return gone();
  auto faded = [gone = std::move(gone)] {
    if (current) current->dispose();
    gone();
  };
  Tween::to(current.get(), 1, {{prop::alpha, 0}}, ease::quadOut, {.life = current->scope_, .completed = faded});
}

void PVPBattleResultEffect::onCreate() {
  View::onCreate();
  setTouchable(false);
  // The enum's value is the picture's key, for example 5 for `Win`, so renumbering `Banner` would
  // load other pictures.
  resources::DataIconSpecialResource.getSingleData(
      scope_, std::uint32_t(banner_), [this](const std::vector<base::Ref<media::BitmapData>>* pictures) {
        if (!pictures || pictures->empty()) return finishEntrance();
        constexpr int kConfetti = 45;
        if (banner_ == Win) addChild(base::make<effects::Confetti>(base::Rect{-480, -330, 960, 660}, kConfetti));
        image_ = base::make<media::Bitmap>(pictures->front());
        media::VexelUtil::put(*this, image_, {-image_->width() / 2, -image_->height() / 2});
        if (entrance_ == DropIn) return tweenToAppear();
        tweenShadow();
      });
}

void PVPBattleResultEffect::tweenToAppear() {
  constexpr double kDropHeight = 500;
  Tween::to(
      image_.get(), 1.2, {{prop::y, image_->y() - kDropHeight}}, ease::bounceOut,
      {.life = scope_, .from = true, .completed = [this] { finishEntrance(); }});
}

void PVPBattleResultEffect::tweenShadow() {
  constexpr double kInterval = 50, kFade = 1500, kGrowth = 4, kDuration = 500;  // ms; `kGrowth` is a factor
  trail_ = base::make<media::TweenShadowVexel>(image_.get(), kInterval, kFade, kGrowth);
  image_->setAlpha(0);
  // Shadows appear for 500 ms and each takes 1500 ms to fade, so the banner is disposed at 2000
  // ms, when the last one is gone.
  core::Util::callFunctionDelay(scope_, 0, [this] { trail_->start({.duration = kDuration}); });
  core::Util::callFunctionDelay(scope_, kDuration, [this] { finishEntrance(); });
  core::Util::callFunctionDelay(scope_, kDuration + kFade, [this] { dispose(); });
}

void PVPBattleResultEffect::finishEntrance() {
  // Emptying `entered_` before the call ensures that it runs at most once.
  if (auto entered = std::exchange(entered_, nullptr)) entered();
}

void PVPBattleResultEffect::onDisposed() {
  trail_ = nullptr;
  // Another banner may be current by now, and its pointer must stay.
  if (current.get() == this) current = nullptr;
}

}  // namespace versus
