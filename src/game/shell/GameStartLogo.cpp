/*
 * Covers the window in black with an image and the loading animation until the game is ready, then
 * uncovers the title screen. A timer, a poll, a loader and Entry each report to conditionMet(),
 * which counts down from four and starts fade() at zero. fade() takes the picture to black, then
 * showTitle() fades the black away and disposes of the splash. The frame rate is lowered for the
 * logo and restored before the fade.
 */
#include "game/shell/GameStartLogo.h"

#include "base/Log.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/Util.h"
#include "engine/forms/Input.h"
#include "engine/loading/FileLoader.h"
#include "engine/loading/ResourcePaths.h"
#include "engine/media/Bitmap.h"
#include "game/accounts/FormLogin.h"
#include "game/common/AssetsManager.h"
#include "game/shell/Game.h"
#include "platform/app/App.h"
#include "platform/app/DisplayPlatform.h"
#include "platform/time/Clock.h"

namespace shell {

using config::ConfigDynamic;
using platform::App, platform::NativeStage, platform::Tween;
namespace prop = platform::prop;

// Weak, so it doesn't keep the splash alive. showTitle() clears it before the last fade, and from
// then on isShown() is false and Border may build.
static base::Weak<GameStartLogo> splash;

bool GameStartLogo::isShown() { return bool(splash); }

void GameStartLogo::onCreate() {
  Container::onCreate();
  name = "splash";
  splash = this;
  backdrop_ = base::make<platform::Quad>(1, 1, 0);
  addChild(backdrop_);
  if (loading_) addChild(loading_);
  normalFrameRate_ = App::frameRate();
  NativeStage::resized().add(base::handler(this, &GameStartLogo::layOut));
  layOut();

  core::Util::callFunctionDelay(
      scope_, ConfigDynamic::BRASSWICK_LOGO_STAY_TIME, [this] { conditionMet("shown long enough"); });
  core::Util::waitDo(scope_, 100, [] { return Game::isReady(); }, [this] { conditionMet("title screen built"); });

  bool logo = ConfigDynamic::DISPLAY_GAME_START_LOGO_AND_STAFF;
  std::string file =
      loading::getAssetFile(logo ? "gemui_vexel/logo/gameLogo.jpg" : "gemui_vexel/sceneTransform/loading.jpg");
  auto loadMenuImages = [this] {
    common::AssetsManager::preloadGameEssentialAssets(scope_, [this] { conditionMet("menu images loaded"); });
  };
  loading::load(scope_, file, loading::Kind::Picture, [=, this](const loading::Content& content) {
    constexpr double kLogoAloneMs = 500;
    // Scheduled even if the image failed, because otherwise one condition would be missing and the
    // splash would stay. As this waits for the image, the low frame rate can't be set after the
    // fade has restored the normal one.
    core::Util::callFunctionDelay(scope_, kLogoAloneMs, loadMenuImages);
    if (!content.picture) return;  // the splash also works without its image
    picture_ = base::make<media::Bitmap>(platform::Texture::fromPicture(content.picture));
    addChildAt(picture_, 1);
    if (logo) App::setFrameRate(kLogoFrameRate);
    layOut();
  });
}

void GameStartLogo::layOut() {
  double width = NativeStage::width(), height = NativeStage::height();
  backdrop_->setScaleX(width);
  backdrop_->setScaleY(height);
  base::Rect viewPort = platform::DisplayPlatform::fit(width, height);
  constexpr double kMarginBelow = 10;
  if (loading_) {
    loading_->setScale(viewPort.width / platform::kStageWidth);
    loading_->setPosition((width - loading_->width()) / 2, height - loading_->height() - kMarginBelow);
  }
  if (!picture_) return;
  picture_->setScale(viewPort.width / picture_->ownBounds().width);
  picture_->setPosition((width - picture_->width()) / 2, (height - picture_->height()) / 2);
}

void GameStartLogo::conditionMet(const std::string& condition) {
  base::log("splash: condition \"{}\" met after {:.0f} ms", condition, platform::Clock::now());
  // Reports are counted, not compared by name, so each condition has to be reported exactly once.
  if (--conditionsLeft_ == 0) fade();
}

void GameStartLogo::fade() {
  App::setFrameRate(normalFrameRate_);
  auto faded = [this, hold = forms::InputHold::take()] {
    hold.release();
    showTitle();
  };
  Tween::to(this, 0.5, {{prop::alpha, 0}}, platform::ease::quadOut, {.life = scope_, .completed = faded});
}

// The splash is black now. It fades in front of the title screen, which already takes touches.
void GameStartLogo::showTitle() {
  splash = nullptr;
  if (picture_) picture_->setVisible(false);
  if (loading_) loading_->setVisible(false);
  // The first fade ended at alpha 0; the backdrop has to be opaque again before it can fade from
  // black.
  setAlpha(1);
  Tween::to(
      this, 0.3, {{prop::alpha, 0}}, platform::ease::linear, {.life = scope_, .completed = [this] { dispose(); }});
  core::GlobalEventManager::dispatchEvent(accounts::kSplashGone);
}

// Covers a splash that is disposed of before fade(), which would leave the game at the logo's
// frame rate.
void GameStartLogo::onDisposed() { App::setFrameRate(normalFrameRate_); }

}  // namespace shell
