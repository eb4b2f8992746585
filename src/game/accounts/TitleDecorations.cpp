/*
 * Assembles the title logo from layers that move separately, animates them, and slides the tab
 * with the QR code in and out. One lookup by settings and language picks the logo for both loading
 * and building, so initResource has to finish before onCreate takes the pictures. onCreate leaves
 * the logo hidden until tweenToAppear drops it in, followed by its eye. A timer then keeps
 * choosing between a wink and a bounce of the eye. The tab keeps its state in one flag, which sets
 * the direction of the slide, the arrow and whether the bar takes taps.
 */
#include "game/accounts/TitleDecorations.h"

#include "base/Random.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/TickManager.h"
#include "engine/forms/Input.h"
#include "engine/forms/SimpleTipsManager.h"
#include "engine/resources/BasicUIResourceManager.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/LanguageManager.h"
#include "engine/texts/Text.h"
#include "game/effects/BattleSpecialUtil.h"
#include "platform/app/Device.h"

namespace accounts {

using config::ConfigDynamic;
using platform::Tween;
namespace prop = platform::prop;
namespace ease = platform::ease;

static const resources::ScreenAtlas& art() { return resources::FormLoginResourceManager; }
GameLogo::GameLogo() : drawing_(art(), "FormLogin") {}

static media::ActionTable actions(std::vector<media::AnimationRes> list) {
  return std::make_shared<const std::vector<media::AnimationRes>>(std::move(list));
}

// --- logo ---

// The logo of a version of the game that has another name, with the positions of its moving parts: the center of the
// eye, and the upper left corners of the eyelid and the monster.
struct GameLogo::OtherLogo {
  int version;
  bool onlyEnglish;
  const char* name;
  const char* shadow;  // null: none
  base::Point eye, eyelid, monster;
};

const GameLogo::OtherLogo* GameLogo::otherLogo() {
  static constexpr OtherLogo kOthers[] = {
      {1, false, "tallowby", "tallowby-shadow", {724, 144}, {423, 111}, {586, 39}},
      {2, true, "tango", nullptr, {314, 128}, {170, 190}, {160, -13}},
  };
  const bool english = texts::LanguageManager::CURRENT_LANGUAGE_TYPE == "en";
  // Both the version and the language have to fit: version 2 gives "tango" in English but null,
  // and so the usual logo, in any other language.
  for (const OtherLogo& logo : kOthers)
    if (logo.version == ConfigDynamic::GAME_LOGO_VERSION && (english || !logo.onlyEnglish)) return &logo;
  return nullptr;
}

// With the usual logo there is nothing to load, and `done` runs before this returns. Callers must
// cope with both an immediate and a later call.
void GameLogo::initResource(const base::Life& life, std::function<void()> done) {
  if (otherLogo())
    resources::OtherLogosResourceManager.initResource(life, std::move(done));
  else
    done();
}

void GameLogo::onCreate() {
  View::onCreate();
  name = "logo";
  setTouchable(false);
  const OtherLogo* otherLogo = GameLogo::otherLogo();
  const auto& others = resources::OtherLogosResourceManager;
  const auto& places = resources::Places::of("otherLogos");
  // The shadow is a child of the view and not of `container_`, so it is visible from the start and
  // stays in place while the logo falls.
  if (!otherLogo) {
    drawing_.picture(*this, "ImageLogoShadow");
  } else if (otherLogo->shadow) {
    auto shadow = media::VexelUtil::put(*this, base::make<media::Bitmap>(others.picture(otherLogo->shadow)));
    places.put(*shadow, otherLogo->shadow, otherLogo->name);
  }
  container_ = base::make<media::Sprite>();
  container_->setVisible(false);
  addChild(container_);
  auto movie = [&](const char* place, std::vector<media::AnimationRes> list) {
    auto movie = base::make<media::Character_Animation>(40, actions(std::move(list)));
    drawing_.put(*container_, movie, place);
    return movie;
  };
  // The order of creation is the order of drawing: the monster lies behind the logo picture, the
  // eye in front of it, and the eyelid covers the eye.
  auto monster = movie("Action_01", {art().movie("Action_01")});
  if (otherLogo)
    media::VexelUtil::put(*container_, base::make<media::Bitmap>(others.picture(otherLogo->name)));
  else
    drawing_.picture(*container_, "ImageLogo");
  eye_ = drawing_.picture(*container_, "McFallingEye");
  // With the pivot in the middle, the eye is placed by its center and shakeFallingEye squashes it
  // evenly from above and below.
  media::VexelUtil::pivotInMiddle(*eye_);
  // The first action closes the eyelid. The second one plays the same frames backwards, which opens it again.
  constexpr bool kBackwards = true;
  eyelid_ = movie("Action_00", {art().movie("Action_00"), art().movie("Action_00", kBackwards)});
  // The parts were placed by the layout of the usual logo, so another logo has to overwrite their
  // positions afterwards.
  if (otherLogo) {
    eye_->setPosition(otherLogo->eye.x, otherLogo->eye.y);
    eyelid_->setPosition(otherLogo->eyelid.x, otherLogo->eyelid.y);
    monster->setPosition(otherLogo->monster.x, otherLogo->monster.y);
    places.put(*container_, "logo", otherLogo->name);
  }
  core::TickTimerManager::add({scope_, [this] { randomEyeAction(); }}, 2000);
}

// Needs onCreate first, and takes the current y of `container_` as the place to land. `callback`
// runs when the logo has come to rest and the eye starts to fall, not when the eye has landed.
void GameLogo::tweenToAppear(std::function<void()> callback) {
  double restY = container_->y();
  container_->setVisible(true);
  container_->setY(restY - 300);
  auto landed = std::make_shared<bool>(false);
  auto touchDown = [this, restY, landed] {
    // backOut shoots past its target and returns, so the logo reaches restY before the tween ends.
    // The first update at or below restY shakes the screen. The flag is shared between the updates
    // and stops further shakes; it is tested second so that updates above restY don't set it.
    if (container_->y() < restY || std::exchange(*landed, true)) return;
    effects::BattleSpecialUtil::shakeScreen({.times = 5, .amp = 5, .alternates = true, .x = false});
  };
  auto dropEye = [this, callback] {
    double eyeY = eye_->y();
    eye_->setY(eyeY - 200);
    auto landed = [this] { shakeFallingEye(); };
    Tween::to(eye_.get(), 0.4, {{prop::y, eyeY}}, ease::backOut, {.life = scope_, .completed = landed});
    if (callback) callback();
  };
  Tween::to(
      container_.get(), 0.4, {{prop::y, restY}}, ease::backOut,
      {.life = scope_, .updated = touchDown, .completed = dropEye});
}

void GameLogo::randomEyeAction() {
  // Three times out of four the eye winks, otherwise it bounces.
  if (base::Random::views().below(10000) < 7500)
    winkTheEye();
  else
    shakeFallingEye();
}

void GameLogo::winkTheEye() {
  eyelid_->gotoAction(0, true);
  // Opening has to wait for the end of closing, as both are actions of the same movie.
  eyelid_->goStartToEndThenStopDo(false, [this] {
    eyelid_->gotoAction(1, true);
    eyelid_->goStartToEndThenStopDo();
  });
}

void GameLogo::shakeFallingEye() {
  // Squashes the eye to half its height at once and lets it spring back within half a second.
  eye_->setScaleY(0.5);
  Tween::to(eye_.get(), 0.5, {{prop::scaleY, 1}}, ease::bounceOut, {.life = scope_});
}

// --- QR code ---

void BarQRCode::onCreate() {
  Container::onCreate();
  name = "QR code";
  setPosition(BAR_IN_LOC_X, BAR_LOC_Y);
  using resources::BasicUIResourceManager;
  bar_ = media::VexelUtil::put(
      *this, base::make<media::Bitmap>(BasicUIResourceManager::getSpecifiedTexture(BasicUIResourceManager::QRCodeBar)));
  bar_->setTouchable(false);
  resources::Drawing drawing(art(), "FormLogin");
  auto tab = base::make<media::Character_Animation>(125, actions({art().movie("Action_02")}));
  drawing.put(*this, tab, "Action_02");
  tab->play();
  arrow_ = drawing.picture(*this, "BtnTwoDimensionCodeOut");
  bind(this, [this] { tweenBarOutOrIn(); }, input::Press::Fade);
  forms::SimpleTipsManager::registerDisplayObjTips(
      this, texts::Text::TEXT_QR_CODE_TIPS_TOPIC, texts::Text::TEXT_QR_CODE_TIPS_CONTENT);
}

void BarQRCode::tweenBarOutOrIn() {
  const std::string &address = ConfigDynamic::QR_CODE_LINK_URL, &edition = ConfigDynamic::LANGUAGE_TYPE_PLATFORM_SUFFIX;
  // Tested before the flag flips, so the page opens on the tap that pushes an open tab back in,
  // not on the one that pulls it out.
  if (isBarOut_ && !address.empty() && (edition == "desktop" || edition == "web")) platform::Device::browse(address);
  isBarOut_ = !isBarOut_;
  arrow_->setVisible(!isBarOut_);
  bar_->setTouchable(isBarOut_);
  // Input is held from the tap until the slide ends, so that no second tap reverses the tab
  // halfway.
  Tween::to(
      this, 0.3, {{prop::x, isBarOut_ ? BAR_OUT_LOC_X : BAR_IN_LOC_X}}, ease::quadOut,
      {.life = scope_, .completed = [hold = forms::InputHold::take()] { hold.release(); }});
}

}  // namespace accounts
