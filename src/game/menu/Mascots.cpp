#include "game/menu/Mascots.h"

#include "engine/core/FuncOrderManager.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/TickManager.h"
#include "engine/core/Util.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "game/common/Hand.h"
#include "game/menu/HudMenuMain.h"
#include "game/scenes/Services.h"
#include "rules/profile/Versus.h"
#include "rules/tables/PromotionDataManager.h"

namespace menu {

using common::SpineFigure;
using platform::Tween;
using texts::Text;
namespace prop = platform::prop;
namespace ease = platform::ease;

resources::Drawing TalkingMascot::drawing() const {
  return resources::Drawing(resources::HudMenuMainResourceManager, "HudMenuMain-hub").in("talk").of(place_);
}

void TalkingMascot::onCreate() {
  View::onCreate();
  body_ = media::VexelUtil::put(*this, base::make<media::Sprite>());
  figure_ = makeFigure();
  drawing().put(*body_, figure_, "figure");
  cloud_ = drawing().group(*body_, {"DialogCloud"});
  words_ = drawing().field(*cloud_, "words");
  media::VexelUtil::pivotInMiddle(*cloud_);
  cloud_->setVisible(false);
  bind(body_, [this] { pressed(); }, input::Press::Fade);
  core::TickTimerManager::add(base::handler(this, &TalkingMascot::playBattlePrepareDialog), rhythm_);
}

void TalkingMascot::setTalking(bool able) {
  mayTalk_ = able;
  if (able || !std::exchange(isOut_, false)) return;
  Tween::stopAll(cloud_.get());
  cloud_->setVisible(false);
  talking(false);
}

// Toggles the speech bubble, which grows out of the figure and shrinks back into it.
void TalkingMascot::playBattlePrepareDialog() {
  if (!isOut_ && (!mayTalk_ || !touchable())) return;
  constexpr double kHead = 30, kSeconds = 0.3;
  isOut_ = !isOut_;
  words_->setText(isOut_ ? line() : "");
  const resources::Place place = drawing().at("DialogCloud");
  base::Point rest{place.box.x + place.box.width * place.scaleX / 2, place.box.y + place.box.height * place.scaleY / 2};
  base::Point from{figure_->x(), figure_->y() - kHead};
  auto put = [this](base::Point at, double scale) {
    cloud_->setPosition(at.x, at.y);
    cloud_->setScale(scale);
  };
  if (isOut_) {
    put(from, 0);
  } else {
    put(rest, 1);
  }
  cloud_->setVisible(true);
  base::Point to = isOut_ ? rest : from;
  auto moved = [this] {
    talking(isOut_);
    if (isOut_) {
      joggle();
    } else {
      cloud_->setVisible(false);
    }
  };
  Tween::to(
      cloud_.get(), kSeconds, {{prop::x, to.x}, {prop::y, to.y}, {prop::scale, isOut_ ? 1. : 0.}},
      isOut_ ? ease::quadOut : ease::linear, {.life = scope_, .replaceAll = true, .completed = moved});
}

void TalkingMascot::lookAgain() {
  if (isOut_) words_->setText(line());
  talking(isOut_);
}

void TalkingMascot::joggle() {
  constexpr double kWide = 1.02, kFlat = 0.98;
  cloud_->setScaleX(kWide);
  cloud_->setScaleY(kFlat);
  Tween::to(
      cloud_.get(), 1, {{prop::scaleX, kFlat}, {prop::scaleY, kWide}}, ease::quadOut,
      {.life = scope_, .endless = true});
}

// --- daily awards ---

static constexpr const char* kCalls = "RengQian";  // the figure's animation while an award can be claimed

static bool isAwardWaiting(int award) {
  const auto& waits = scenes::services().isAwardWaiting;
  return waits && waits(award);
}

void HudDailyAwardsMovie::onCreate() {
  TalkingMascot::onCreate();
  hand_ = media::VexelUtil::put(*this, base::make<common::Hand>(), {figure_->x(), figure_->y()});
  hand_->setScaleY(-1);  // the hand points from below, as there is no room above
  hand_->setVisible(false);
  core::GlobalEventManager::add(  // sent when all popups are closed
      this, core::FuncOrderManager::FUNC_ORDER_END, base::handler(this, &HudDailyAwardsMovie::showArrowPVPEffect));
}

// After the player's first versus battle, a hand points at the present, because an award can be claimed. While the
// player is guided to another button, the present can't be touched, and the hand is hidden.
void HudDailyAwardsMovie::showArrowPVPEffect() {
  using profile::Versus;
  constexpr int kFirstBattle = 0;
  bool first = Versus::getPVPBattleCountTotal() == 1 && Versus::getPVPTodayBattleCount() == 1;
  hand_->setVisible(touchable() && profile::Player::account() && first && isAwardWaiting(kFirstBattle));
}

base::Ref<SpineFigure> HudDailyAwardsMovie::makeFigure() {
  name = "present";
  return base::make<SpineFigure>(
      resources::DataPatientMovieResource, 10006, 0.1, isAwardWaiting(-1) ? kCalls : SpineFigure::kIdle);
}

std::string HudDailyAwardsMovie::line() const {
  return isAwardWaiting(-1) ? Text::TEXT_HUD_DAILY_AWARDS_CAN_GET : Text::TEXT_HUD_DAILY_AWARDS;
}

void HudDailyAwardsMovie::talking(bool) { figure_->loop(isAwardWaiting(-1) ? kCalls : SpineFigure::kIdle); }

void HudDailyAwardsMovie::pressed() {
  constexpr int kLog = 3010;
  hand_->setVisible(false);
  auto closed = base::alive(scope_, [this] {
    showArrowPVPEffect();
    lookAgain();
  });
  scenes::ask(scenes::services().dailyAwards, Text::TEXT_COMING_SOON, closed);
  logButton(kLog);
}

// --- offers ---

// The crier appears a second after the menu, and has a button that removes him.
void HudPromotionMovie::onCreate() {
  constexpr double kEnters = 1000;
  TalkingMascot::onCreate();
  name = "crier";
  auto cross = drawing().picture(*this, "Cha");
  bind(cross, [this] { removeFromParent(true); });
  auto show = [this, cross](bool shown) {
    body_->setVisible(shown);
    cross->setVisible(shown);
  };
  show(false);
  core::Util::callFunctionDelay(scope_, kEnters, [this, show] {
    show(true);
    figure_->once("ChuXian");
  });
}

base::Ref<SpineFigure> HudPromotionMovie::makeFigure() {
  return base::make<SpineFigure>(resources::DataPatientMovieResource, 10009);
}

std::string HudPromotionMovie::line() const {
  const auto* topic = tables::PromotionDataManager::getActivityNavigationTopicData();
  return topic && !topic->name.empty() ? topic->name : Text::TEXT_PROMOTION_TIPS;
}

void HudPromotionMovie::talking(bool talks) { figure_->loop(talks ? "ChuiLaBa" : SpineFigure::kIdle); }

void HudPromotionMovie::pressed() {
  constexpr int kLog = 3011;
  scenes::ask(scenes::services().promotions, Text::TEXT_COMING_SOON);
  logButton(kLog);
}

}  // namespace menu
