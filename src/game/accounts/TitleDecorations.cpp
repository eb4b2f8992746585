#include "game/accounts/TitleDecorations.h"

#include "base/Random.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/TickManager.h"
#include "engine/forms/Input.h"
#include "engine/forms/SimpleTipsManager.h"
#include "engine/input/DisplayUtil.h"
#include "engine/resources/BasicUIResourceManager.h"
#include "engine/resources/Places.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/FormLayoutArg.h"
#include "engine/texts/LanguageManager.h"
#include "engine/texts/Text.h"
#include "platform/app/App.h"
#include "platform/app/Device.h"

namespace accounts {

using base::Point;
using config::ConfigDynamic;
using media::VexelUtil::put;
using platform::Tween;
using texts::FormLayoutArg;
namespace prop = platform::prop;
namespace ease = platform::ease;

static const resources::ScreenAtlas& art() { return resources::FormLoginResourceManager; }

static media::ActionTable actions(std::vector<media::AnimationRes> list) {
  return std::make_shared<const std::vector<media::AnimationRes>>(std::move(list));
}

// --- logo ---

GameLogo::Variant GameLogo::variant() {
  if (ConfigDynamic::GAME_LOGO_VERSION == 1) return {{79, 311}, {68, 101}, {724, 144}, {423, 111}, {586, 39}};
  if (ConfigDynamic::GAME_LOGO_VERSION == 2 && texts::LanguageManager::CURRENT_LANGUAGE_TYPE == "en")
    return {{96, 278}, {171, 91}, {314, 128}, {170, 190}, {160, -13}, false};
#define PLACE(part)                                                    \
  {                                                                    \
    double(FormLayoutArg::UI_FORM_LOGIN_LOGO_CONTAINER_##part##_X),    \
        double(FormLayoutArg::UI_FORM_LOGIN_LOGO_CONTAINER_##part##_Y) \
  }
  return {PLACE(SHADOW_LOC), PLACE(LOC), PLACE(FALLINGEYE_LOC), PLACE(EYELID_LOC), PLACE(MONSTER_LOC)};
#undef PLACE
}

void GameLogo::onCreate() {
  Container::onCreate();
  name = "logo";
  setTouchable(false);
  Variant places = variant();
  put(*this, base::make<media::Bitmap>(art().picture("ImageLogoShadow")), places.shadow)
      ->setVisible(places.shadowShown);

  container_ = put(*this, base::make<media::Sprite>(), places.container);
  container_->setVisible(false);
  auto monster = actions({art().movie("Action_01")});
  put(*container_, base::make<media::Character_Animation>(40, monster), places.monster);
  put(*container_, base::make<media::Bitmap>(art().picture("ImageLogo")), {0, 0});
  eye_ = put(*container_, base::make<media::Bitmap>(art().picture("McFallingEye")), places.eye);
  eye_->setPivot(eye_->ownBounds().width / 2, eye_->ownBounds().height / 2);

  // The lid closes, and opens by the same frames.
  auto closing = art().movie("Action_00");
  auto opening = std::make_shared<media::Animation>(closing ? *closing : media::Animation());
  std::reverse(opening->frames.begin(), opening->frames.end());
  eyelid_ = put(*container_, base::make<media::Character_Animation>(40, actions({closing, opening})), places.eyelid);
  core::TickTimerManager::add({scope_, [this] { randomEyeAction(); }}, 2000);
}

void GameLogo::tweenToAppear(std::function<void()> callback) {
  double place = container_->y();
  container_->setVisible(true);
  container_->setY(place - 300);
  auto landed = std::make_shared<bool>(false);
  auto touchDown = [this, place, landed] {
    if (container_->y() < place || std::exchange(*landed, true)) return;
    input::DisplayUtil::shakeObj(
        platform::DisplayPlatform::root(), {.times = 5, .amp = 5, .regular = true, .x = false});
  };
  auto dropEye = [this, callback] {
    double eyeY = eye_->y();
    eye_->setY(eyeY - 200);
    Tween::to(eye_.get(), 0.4, {{prop::y, eyeY}}, ease::backOut, {.life = scope_, .completed = [this] {
                                                                    shakeFallingEye();
                                                                  }});
    if (callback) callback();
  };
  Tween::to(
      container_.get(), 0.4, {{prop::y, place}}, ease::backOut,
      {.life = scope_, .updated = touchDown, .completed = dropEye});
}

void GameLogo::randomEyeAction() {
  if (base::Random::views().below(10000) < 7500)
    winkTheEye();
  else
    shakeFallingEye();
}

void GameLogo::winkTheEye() {
  eyelid_->gotoAction(0, true);
  eyelid_->goStartToEndThenStopDo(false, [this] {
    eyelid_->gotoAction(1, true);
    eyelid_->goStartToEndThenStopDo();
  });
}

void GameLogo::shakeFallingEye() {
  eye_->setScaleY(0.5);
  Tween::to(eye_.get(), 0.5, {{prop::scaleY, 1}}, ease::bounceOut, {.life = scope_});
}

// --- QR code ---

void BarQRCode::onCreate() {
  Container::onCreate();
  name = "QR code";
  setPosition(BAR_IN_LOC_X, BAR_LOC_Y);
  using resources::BasicUIResourceManager;
  bar_ = put(
      *this, base::make<media::Bitmap>(BasicUIResourceManager::getSpecifiedTexture(BasicUIResourceManager::QRCodeBar)),
      {0, 0});
  bar_->setTouchable(false);
  const auto& places = resources::Places::of("FormLogin");
  auto inBar = [&](const char* part) {
    const base::Rect& box = places.at(part).box;
    return Point{box.x - BAR_IN_LOC_X, box.y - BAR_LOC_Y};
  };
  auto tab =
      put(*this, base::make<media::Character_Animation>(125, actions({art().movie("Action_02")})), inBar("Action_02"));
  tab->play();
  arrow_ =
      put(*this, base::make<media::Bitmap>(art().picture("BtnTwoDimensionCodeOut")), inBar("BtnTwoDimensionCodeOut"));
  bind(
      this, [this] { tweenBarOutOrIn(); }, input::Press::Fade);
  forms::SimpleTipsManager::registerDisplayObjTips(
      this, texts::Text::TEXT_QR_CODE_TIPS_TOPIC, texts::Text::TEXT_QR_CODE_TIPS_CONTENT);
}

void BarQRCode::tweenBarOutOrIn() {
  const std::string &address = ConfigDynamic::QR_CODE_LINK_URL, &edition = ConfigDynamic::LANGUAGE_TYPE_PLATFORM_SUFFIX;
  if (isBarOut_ && !address.empty() && (edition == "desktop" || edition == "web")) platform::Device::browse(address);
  isBarOut_ = !isBarOut_;
  arrow_->setVisible(!isBarOut_);
  bar_->setTouchable(isBarOut_);
  Tween::to(
      this, 0.3, {{prop::x, isBarOut_ ? BAR_OUT_LOC_X : BAR_IN_LOC_X}}, ease::quadOut,
      {.life = scope_, .completed = [hold = forms::InputHold::take()] { hold.release(); }});
}

}  // namespace accounts
