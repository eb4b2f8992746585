/*
 * Animates the talking figures of the menu. The base class builds the figure, the speech bubble
 * and a timer, and its subclasses supply the figure, the sentence, the animation and the reaction
 * to a press. Each tick of the timer toggles the bubble, and `onTalking` is called when its
 * movement is complete. Subclasses must call the base's `onCreate` first, since it sets `body_`
 * and `figure_`, which they use afterwards.
 */
#include "game/menu/Mascots.h"

#include "engine/core/FuncOrderManager.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/TickManager.h"
#include "engine/core/Util.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "game/common/Hand.h"
#include "game/menu/HudMenuMain.h"
#include "game/rewards/FormDailyAward.h"
#include "game/shop/FormPromotion.h"
#include "rules/rewards/DailyAwardsManager.h"
#include "rules/tables/PromotionDataManager.h"

namespace menu {

using common::SpineFigure;
using platform::Tween;
using texts::Text;
namespace prop = platform::prop;
namespace ease = platform::ease;

// Narrowed to `place_`, so that the figures can share names such as "figure" and "DialogCloud".
resources::Drawing TalkingMascot::drawing() const {
  return resources::Drawing(resources::HudMenuMainResourceManager, "HudMenuMain-hub").in("talk").of(place_);
}

void TalkingMascot::onCreate() {
  View::onCreate();
  body_ = media::VexelUtil::put(*this, base::make<media::Sprite>());
  // Called here and not in the constructor, where a virtual call wouldn't reach the subclass yet.
  figure_ = makeFigure();
  drawing().put(*body_, figure_, "figure");
  bubble_ = drawing().group(*body_, {"DialogCloud", tail_});
  bubbleText_ = drawing().field(*bubble_, "words");
  media::VexelUtil::pivotInMiddle(*bubble_);
  bubble_->setVisible(false);
  bind(body_, [this] { onPressed(); }, input::Press::Fade);
  core::TickTimerManager::add(base::handler(this, &TalkingMascot::playBattlePrepareDialog), intervalMs_);
}

// Toggles the speech bubble, which grows out of the figure and shrinks back into it.
void TalkingMascot::playBattlePrepareDialog() {
  constexpr double kHeadHeight = 30, kSeconds = 0.3;
  // Flipped first: everything below, including `moved`, reads the new state.
  isBubbleShown_ = !isBubbleShown_;
  bubbleText_->setText(isBubbleShown_ ? sentence() : "");
  const resources::Place place = drawing().at("DialogCloud");
  // The bubble's pivot is in its middle, so this is the middle of the cloud. If the cloud is at x
  // = 100 and 80 wide with a scale of 0.5, `rest.x` is 100 + 80 * 0.5 / 2 = 120.
  base::Point rest{place.box.x + place.box.width * place.scaleX / 2, place.box.y + place.box.height * place.scaleY / 2};
  base::Point from{figure_->x(), figure_->y() - kHeadHeight};
  auto put = [this](base::Point at, double scale) {
    bubble_->setPosition(at.x, at.y);
    bubble_->setScale(scale);
  };
  if (isBubbleShown_) {
    put(from, 0);
  } else {
    // `wobble` has left the bubble slightly distorted, so its scale is reset before it shrinks.
    put(rest, 1);
  }
  bubble_->setVisible(true);
  base::Point to = isBubbleShown_ ? rest : from;
  auto moved = [this] {
    onTalking(isBubbleShown_);
    if (isBubbleShown_) {
      wobble();
    } else {
      bubble_->setVisible(false);
    }
  };
  // `replaceAll` also ends the endless tween of `wobble`, which would otherwise keep changing the
  // scale.
  Tween::to(
      bubble_.get(), kSeconds, {{prop::x, to.x}, {prop::y, to.y}, {prop::scale, isBubbleShown_ ? 1. : 0.}},
      isBubbleShown_ ? ease::quadOut : ease::linear, {.life = scope_, .replaceAll = true, .completed = moved});
}

void TalkingMascot::refresh() {
  // A hidden bubble keeps its empty text, and gets a new sentence when it's next shown.
  if (isBubbleShown_) bubbleText_->setText(sentence());
  onTalking(isBubbleShown_);
}

void TalkingMascot::wobble() {
  constexpr double kWideScale = 1.02, kFlatScale = 0.98;
  bubble_->setScaleX(kWideScale);
  bubble_->setScaleY(kFlatScale);
  Tween::to(
      bubble_.get(), 1, {{prop::scaleX, kFlatScale}, {prop::scaleY, kWideScale}}, ease::quadOut,
      {.life = scope_, .endless = true});
}

// --- daily awards ---

static constexpr const char* kAwardAnimation = "RengQian";  // the figure's animation while an award can be claimed

static bool isAwardWaiting() { return rewards::DailyAwardsManager::isAnyDailyAwardsComplete(); }

void HudDailyAwardsMovie::onCreate() {
  TalkingMascot::onCreate();
  hand_ = media::VexelUtil::put(*this, base::make<common::Hand>(), {figure_->x(), figure_->y()});
  constexpr double kHandSize = 0.65;  // the hand fits between the present and the buttons of the versus lobby
  hand_->setScaleX(kHandSize);
  hand_->setScaleY(-kHandSize);  // it points from below, as there is no room above
  hand_->setVisible(false);
  core::GlobalEventManager::add(  // sent when all popups are closed
      this, core::FuncOrderManager::FUNC_ORDER_END, base::handler(this, &HudDailyAwardsMovie::showArrowPVPEffect));
}

// After the player's first versus battle, a hand points at the present, because an award can be claimed.
void HudDailyAwardsMovie::showArrowPVPEffect() {
  hand_->setVisible(rewards::DailyAwardsManager::isGuidedToFirstAward());
}

base::Ref<SpineFigure> HudDailyAwardsMovie::makeFigure() {
  name = "present";
  return base::make<SpineFigure>(
      resources::DataPatientMovieResource, 10006, 0.1, isAwardWaiting() ? kAwardAnimation : SpineFigure::kIdle);
}

std::string HudDailyAwardsMovie::sentence() const {
  return isAwardWaiting() ? Text::TEXT_HUD_DAILY_AWARDS_CAN_GET : Text::TEXT_HUD_DAILY_AWARDS;
}

// Ignores whether the figure talks: only a waiting award changes the animation.
void HudDailyAwardsMovie::onTalking(bool) { figure_->loop(isAwardWaiting() ? kAwardAnimation : SpineFigure::kIdle); }

void HudDailyAwardsMovie::onPressed() {
  constexpr int kLogNumber = 3010;
  hand_->setVisible(false);
  // The player may have claimed awards in the form, so the hand, the sentence and the animation
  // are all checked again.
  auto closed = base::ifAlive(scope_, [this] {
    showArrowPVPEffect();
    refresh();
  });
  rewards::FormDailyAward::show(closed);
  logButton(kLogNumber);
}

// --- offers ---

// The crier appears a second after the menu, and has a button to close it.
void HudPromotionMovie::onCreate() {
  constexpr double kDelayMs = 1000;
  TalkingMascot::onCreate();
  name = "crier";
  // The cross isn't part of `body_`, so a tap on it doesn't open the offers. That's also why
  // `show` must switch both.
  auto cross = drawing().picture(*this, "Cha");
  bind(cross, [this] { removeFromParent(true); });
  auto show = [this, cross](bool shown) {
    body_->setVisible(shown);
    cross->setVisible(shown);
  };
  show(false);
  core::Util::callFunctionDelay(scope_, kDelayMs, [this, show] {
    show(true);
    // Played only now, so that the player sees it from the start.
    figure_->once("ChuXian");
  });
}

base::Ref<SpineFigure> HudPromotionMovie::makeFigure() {
  return base::make<SpineFigure>(resources::DataPatientMovieResource, 10009);
}

std::string HudPromotionMovie::sentence() const {
  const auto* topic = tables::PromotionDataManager::getActivityNavigationTopicData();
  // The general text is used both when there is no topic and when the topic has an empty name.
  return topic && !topic->name.empty() ? topic->name : Text::TEXT_PROMOTION_TIPS;
}

void HudPromotionMovie::onTalking(bool talks) { figure_->loop(talks ? "ChuiLaBa" : SpineFigure::kIdle); }

void HudPromotionMovie::onPressed() {
  constexpr int kLogNumber = 3011;
  shop::FormPromotion::show();
  logButton(kLogNumber);
}

}  // namespace menu
