/*
 * Leads a single curtain through closing, staying and leaving. Its image or a timeout calls
 * `close`; once the strip covers the stage, `covered` schedules the caller's callback and, a
 * second after covering, sets `ready_`. `leave` waits for that flag, slides the strip on to the
 * left, clears the curtain and then runs the callbacks of `hide`. Input is held from creation to
 * disposal, and `closing_` and `leaving_` let each slide start only once.
 */
#include "engine/forms/SceneTransForm.h"

#include "base/Random.h"
#include "engine/core/GameEnds.h"
#include "engine/core/TickManager.h"
#include "engine/core/Util.h"
#include "engine/forms/Input.h"
#include "engine/forms/View.h"
#include "engine/input/KeyboardManager.h"
#include "engine/media/Bitmap.h"
#include "engine/media/FontManager.h"
#include "engine/resources/BasicUIResourceManager.h"
#include "engine/texts/Text.h"
#include "platform/display/TextField.h"

namespace forms {
namespace {

using platform::Container, platform::Tween, platform::kStageWidth, platform::kStageHeight;
using resources::BasicUIResourceManager;
namespace prop = platform::prop;

constexpr double kSlideSeconds = 0.5;
constexpr double kStayMs = 1000;
constexpr double kImageWaitMs = 300;  // the curtain closes after this time, even if its image isn't loaded yet
constexpr int kTipPeriodMs = 3000;
constexpr double kTipHeight = 50;  // enough for one line

class Curtain : public View {
 public:
  explicit Curtain(SceneTransForm::Options options) : options_(std::move(options)) {}

  void onCreate() override {
    Container::onCreate();
    name = "curtain";
    // The strip comes first, because `clipContent` reads its position and the content has to lie
    // above it.
    makeStrip();
    content_ = base::make<Container>();
    addChild(content_);
    picture_ = base::make<media::Bitmap>();
    content_->addChild(picture_);
    // The clip begins where the panel begins. Before the slide that is right of the stage, so
    // nothing shows; at strip x = -`kStageWidth` it is 0 and everything shows; while leaving, it
    // moves out to the left.
    clipContent();
    // If the image arrives after the timeout, it is still set, and the second `close` does
    // nothing.
    BasicUIResourceManager::loadCurtainImage(scope_, options_.image, [this](const base::Ref<media::BitmapData>& cover) {
      picture_->setBitmapData(cover);
      picture_->setPosition((kStageWidth - picture_->width()) / 2, (kStageHeight - picture_->height()) / 2);
      close();
    });
    core::Util::callFunctionDelay(scope_, kImageWaitMs, [this] { close(); });
    if (options_.tips) makeTip();
    input::KeyboardManager::regKeyBackFuncSoft(this, base::handler(this, &Curtain::ignoreBackKey));
    hold_ = InputHold::take();
  }

  void leave(std::function<void()> hidden) {
    // Stored before the check below, so a repeated call starts no second slide, but its callback
    // still runs.
    if (hidden) hiddenCallbacks_.push_back(std::move(hidden));
    if (std::exchange(leaving_, true)) return;
    // `hide` may be called before the curtain has even closed; the slide then waits for `ready_`.
    core::Util::waitDo(
        scope_, 100, [this] { return ready_; },
        [this] {
          // Moves the right edge off the stage as well. With a stage width of 960 and an edge of
          // 100, the strip ends at -2120, and its right end at 2020 - 2120 = -100.
          Tween::to(
              strip_.get(), kSlideSeconds, {{prop::x, -2 * kStageWidth - edgeWidth_ * 2}}, platform::ease::quadOut,
              {.life = scope_,
               .updated = [this] { clipContent(); },
               .completed =
                   [this] {
                     // Moved to a local variable, because `clear` disposes this curtain and may
                     // destroy it. As the curtain is gone before the callbacks run, they can
                     // already show a new one.
                     auto callbacks = std::move(hiddenCallbacks_);
                     SceneTransForm::clear();
                     for (auto& callback : callbacks) callback();
                   }});
        });
  }

  void hideTip() {
    // With `tip_` null, the timer that still runs finds no tip to change.
    if (auto tip = std::exchange(tip_, nullptr)) tip->removeFromParent(true);
  }

 private:
  void onDisposed() override;
  void ignoreBackKey() {}  // keeps the back key from the screens below

  // Creates the curtain to the right of the stage: left edge, panel, right edge.
  void makeStrip() {
    auto edge = BasicUIResourceManager::getSpecifiedTexture(BasicUIResourceManager::BlackSawtooth);
    strip_ = base::make<Container>();
    edgeWidth_ = edge ? edge->width() : 0;
    // The left edge lies at `kStageWidth` - `edgeWidth_` within the strip, so this offset puts it
    // exactly at the right border of the stage.
    strip_->setX(edgeWidth_);  // the left edge isn't visible yet
    auto add = [&](const base::Ref<platform::DisplayObject>& object, double x) {
      object->setX(x);
      strip_->addChild(object);
      return object;
    };
    add(base::make<media::Bitmap>(edge), kStageWidth - edgeWidth_);
    // One pixel wider on both sides, so that it overlaps the edges and no gap shows between them
    // during the slide.
    add(base::make<platform::Quad>(kStageWidth + 2, kStageHeight, 0), kStageWidth - 1);
    // Mirrored around its x, the picture extends to the left, from 2 * `kStageWidth` +
    // `edgeWidth_` back to the end of the panel.
    add(base::make<media::Bitmap>(edge), 2 * kStageWidth + edgeWidth_)->setScaleX(-1);
    addChild(strip_);
  }

  void makeTip() {
    tip_ = base::make<platform::TextField>(
        kStageWidth - 40, kTipHeight, "", media::FontManager::BITMAP_FONT_BASIC_TXT, 40, 0xFFFFFF, true);
    // Centers the field's height on y = 590: it starts at 565 and is 50 high.
    tip_->setPosition(20, 590 - kTipHeight / 2);
    tip_->setShrink(true);
    // Starts with a random tip and continues in order; with five tips and a start at 3, the
    // indexes are 3, 4, 0, 1.
    curTipsIndex_ = std::size_t(base::Random::views().below(int(texts::Text::Scene_TransForm_TIPS.size())));
    showNextTip();
    content_->addChild(tip_);
    core::TickTimerManager::add({scope_, [this] { showNextTip(); }}, kTipPeriodMs);
  }

  void close() {
    // Called by both the image and the timeout; the first call wins.
    if (std::exchange(closing_, true)) return;
    // At this x the panel reaches from -1 to `kStageWidth` + 1 and so covers the whole stage.
    Tween::to(
        strip_.get(), kSlideSeconds, {{prop::x, -kStageWidth}}, platform::ease::quadOut,
        {.life = scope_, .updated = [this] { clipContent(); }, .completed = [this] { covered(); }});
  }

  // Shows only the part of the image and the tip that is in front of the panel.
  void clipContent() { content_->setClip(base::Rect{kStageWidth + strip_->x(), 0, kStageWidth, kStageHeight}); }

  void covered() {
    // Both delays start now and run side by side: by default the scene change begins after 100 ms,
    // and the curtain may leave after 1000 ms, however fast the change was.
    core::Util::callFunctionDelay(scope_, options_.delay, std::exchange(options_.covered, nullptr));
    core::Util::callFunctionDelay(scope_, kStayMs, [this] { ready_ = true; });
  }

  void showNextTip() {
    const auto& tips = texts::Text::Scene_TransForm_TIPS;
    // The index grows without limit, and the remainder brings it back into the list.
    if (tip_) tip_->setText(tips[curTipsIndex_++ % tips.size()]);
  }

  SceneTransForm::Options options_;
  base::Ref<Container> strip_, content_;  // `content_`: the image and the tip
  base::Ref<media::Bitmap> picture_;
  base::Ref<platform::TextField> tip_;
  InputHold hold_;
  std::size_t curTipsIndex_ = 0;
  double edgeWidth_ = 0;
  bool closing_ = false, ready_ = false, leaving_ = false;
  std::vector<std::function<void()>> hiddenCallbacks_;  // callbacks of all calls of `leave`
};

base::Ref<Curtain> curtain;

void Curtain::onDisposed() {
  hold_.release();
  // Lets the next `show` create a new curtain.
  curtain = nullptr;
}

}  // namespace

bool SceneTransForm::show(Options options) {
  if (curtain) return false;
  // Without a stage there is nothing to cover, so the change of scenes can continue.
  if (!platform::Stage::current()) {
    if (options.covered) options.covered();
    return true;
  }
  curtain = base::make<Curtain>(std::move(options));
  platform::Stage::current()->addChild(curtain);
  // The global reference would otherwise keep the curtain beyond the end of the game.
  core::atGameEnd(&SceneTransForm::clear);
  return true;
}

void SceneTransForm::hide(std::function<void()> hidden) {
  if (curtain)
    curtain->leave(std::move(hidden));
  else if (hidden)
    hidden();
}

void SceneTransForm::hideTips() {
  if (curtain) curtain->hideTip();
}

const platform::DisplayObject* SceneTransForm::current() { return curtain.get(); }

void SceneTransForm::clear() {
  if (curtain) curtain->dispose();
}

}  // namespace forms
