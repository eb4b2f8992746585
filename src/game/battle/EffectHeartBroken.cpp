/*
 * Plays a single animation on the stage and reports its end through a callback. `show()` creates
 * the view, keeps it in `instance` and plays it. The delay, a failed load, removal from the stage
 * and `destroy()` lead to `dispose()`, so `onDisposed()` is the one place that gives input back,
 * fades the backdrop and runs the callback.
 */
#include "game/battle/EffectHeartBroken.h"

#include "engine/core/Util.h"
#include "engine/forms/Input.h"
#include "engine/forms/Layers.h"
#include "engine/forms/View.h"
#include "engine/resources/Skeletons.h"

namespace battle {
namespace {

constexpr std::uint32_t kHeart = 10004;
constexpr double kStayMs = 2000;

class BreakingHeart : public forms::View {
 public:
  explicit BreakingHeart(std::function<void()> over) : over_(std::move(over)) {}

  void onCreate() override {
    Container::onCreate();
    name = "heartBroken";
    removedFromStage().add(base::handler(this, &BreakingHeart::dispose));
    hold_ = forms::InputHold::take();
  }
  void play() {
    backdrop_ = forms::Layers::addBackdrop(*this);
    resources::createSimpleAnimationMovie(
        scope_, kHeart,
        [this](const base::Ref<platform::SkeletonAnimation>& heart) {
          if (!heart) return dispose();
          heart->setPosition(platform::kStageMiddle.x, platform::kStageMiddle.y);
          addChild(heart);
          core::Util::callFunctionDelay(scope_, kStayMs, [this] { dispose(); });
        },
        "animation", false);
  }

 private:
  void onDisposed() override;
  std::function<void()> over_;
  forms::InputHold hold_;
  base::Ref<platform::DisplayObject> backdrop_;
};

base::Ref<BreakingHeart> instance;

// Clears `instance` before the callback, since that may show the next breaking heart.
void BreakingHeart::onDisposed() {
  hold_.release();
  forms::Layers::fadeBackdrop(backdrop_);
  instance = nullptr;
  if (over_) over_();
}

}  // namespace

void EffectHeartBroken::show(std::function<void()> removeCallback) {
  if (instance) return;
  auto* stage = platform::Stage::current();
  if (!stage) {
    // Nothing can be shown without a stage, but a queue that waits for this callback must still go
    // on.
    if (removeCallback) removeCallback();
    return;
  }
  instance = base::make<BreakingHeart>(std::move(removeCallback));
  stage->addChild(instance);
  // The extra reference keeps the view alive during `play()`, which may dispose it at once and so
  // clear `instance`.
  base::Ref<BreakingHeart>(instance)->play();
}

void EffectHeartBroken::destroy() {
  if (instance) instance->dispose();
}

}  // namespace battle
