/*
 * Shows one shared cover for all waits in progress. Each `start` creates a `Wait`, which raises
 * the count and holds input and popups; only the first also creates the `Cover`. When the count
 * returns to zero, the cover is disposed, and its `onDisposed` hands the backdrop to `Layers` and
 * clears the global pointer. Copies of an action share one `Wait`.
 */
#include "engine/forms/LoadingAction.h"

#include "engine/core/FuncOrderManager.h"
#include "engine/core/Util.h"
#include "engine/forms/Input.h"
#include "engine/forms/Layers.h"
#include "engine/forms/SceneTransForm.h"
#include "engine/forms/View.h"
#include "engine/media/FontManager.h"
#include "engine/resources/AssetTables.h"
#include "engine/resources/Skeletons.h"
#include "platform/display/TextField.h"

namespace forms {
namespace {

class Cover : public View {
 public:
  Cover(int delay, std::string text) : delay_(delay), text_(std::move(text)) {}
  void onCreate() override {
    Container::onCreate();
    name = "loading";
    resources::createSimpleAnimationMovie(
        scope_, resources::LOADING_MICRO_SPINE_RESOURCE_ID,
        [this](base::Ref<platform::SkeletonAnimation> wheel) {
          // The delay starts when the animation has arrived, not when the cover appears. Without a
          // wheel, `showWheel` still shows the text.
          core::Util::callFunctionDelay(scope_, delay_, [this, wheel] { showWheel(wheel); });
        },
        "Loading");
  }
  void show() {
    platform::Stage::current()->addChild(this);
    // The backdrop goes directly behind a curtain if there is one, so the curtain itself isn't
    // dimmed. The cover needs its parent before this, because `addBackdrop` returns null for a
    // window without one.
    const platform::DisplayObject* curtain = SceneTransForm::current();
    backdrop_ = Layers::addBackdrop(curtain ? *curtain : *this, kFadeSeconds);
  }

 private:
  static constexpr double kFadeSeconds = 0.4;  // fades in slowly, so that a short wait doesn't flicker
  void onDisposed() override;
  void fadeIn(platform::DisplayObject& object) {
    object.setAlpha(0);
    platform::Tween::to(&object, kFadeSeconds, {{platform::prop::alpha, 1}}, platform::ease::linear, {.life = scope_});
  }
  void showWheel(const base::Ref<platform::SkeletonAnimation>& wheel) {
    if (wheel) {
      base::Rect box = wheel->ownBounds();
      // Subtracting the bounds' own offset centers the drawing, not its origin: on a stage 960
      // wide, bounds from -50 with width 100 give 430 + 50 = 480.
      wheel->setPosition(
          (platform::kStageWidth - box.width) / 2 - box.x, (platform::kStageHeight - box.height) / 2 - box.y);
      addChild(wheel);
      fadeIn(*wheel);
    }
    if (text_.empty()) return;
    auto message =
        base::make<platform::TextField>(800, 60, text_, media::FontManager::BITMAP_FONT_BLACK_BOLD_TXT, 30, 0xFFFFFF);
    message->setPosition(80, 440);
    addChild(message);
    fadeIn(*message);
  }
  int delay_;
  std::string text_;
  base::Ref<platform::DisplayObject> backdrop_;
};

base::Ref<Cover> cover;

void Cover::onDisposed() {
  // The backdrop is a sibling of the cover or of the curtain, not a child of the cover, so it has
  // to be removed separately.
  Layers::fadeBackdrop(backdrop_);
  cover = nullptr;
}

}  // namespace

struct LoadingAction::Wait {
  Wait() { ++count; }
  ~Wait() { end(); }
  void end() {
    // The destructor calls `end` too, so after an explicit `end` the flag keeps the count from
    // dropping twice.
    if (!std::exchange(waiting, false)) return;
    if (--count == 0 && cover) cover->dispose();
    input.release();
    popups = nullptr;
  }
  static inline int count = 0;
  bool waiting = true;
  InputHold input = InputHold::take();
  core::FuncOrderManager::Hold popups = core::FuncOrderManager::hold();
};

LoadingAction LoadingAction::start(int delayTime, const std::string& text) {
  // While a cover is up, the delay and text of further calls have no effect. Without a stage there
  // is no cover, but the `Wait` below still holds input and popups.
  if (!cover && platform::Stage::current()) {
    cover = base::make<Cover>(delayTime, text);
    cover->show();
  }
  LoadingAction action;
  action.wait_ = std::make_shared<Wait>();
  return action;
}

void LoadingAction::end() const {
  if (wait_) wait_->end();
}

bool LoadingAction::isUp() { return bool(cover); }

}  // namespace forms
