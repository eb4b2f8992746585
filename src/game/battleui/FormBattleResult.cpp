#include "game/battleui/FormBattleResult.h"

#include <cmath>

#include "engine/core/Util.h"
#include "engine/forms/Sound.h"
#include "engine/media/SoundManager.h"
#include "engine/texts/Text.h"
#include "game/battleui/BattleForms.h"
#include "game/battleui/ShareBlock.h"
#include "game/common/Hand.h"
#include "game/common/RateBox.h"
#include "game/effects/Confetti.h"
#include "game/scenes/Scenes.h"
#include "rules/battle/Advice.h"
#include "rules/research/Lines.h"

namespace battleui {
namespace {

resources::ScreenAtlas FormBattleResultResourceManagerWin{"gemui_vexel/formWinOrLose/formResultWin"};
resources::ScreenAtlas FormBattleResultResourceManagerLose{"gemui_vexel/formWinOrLose/formResultLose"};

using base::make, base::Ref;
using battle::Battle;
using platform::Tween;
using texts::Text;
namespace prop = platform::prop;

constexpr double kOpenDelayMs = 1000;
constexpr double kFallSeconds = 0.35, kLandingMs = 130;  // after landing, a star still bounces
constexpr double kBeatMs = 60000. / 132;                 // `content/sound/win.song` has 132 beats per minute
constexpr const char* kBottles[] = {"Blue", "yellow", "Purple"};

// Returns the time in ms until the first star should fall. Each star then lands on a beat of the music, which is
// already playing.
double firstStarDelay() {
  constexpr double kAboutMs = 920;
  const double landing = media::SoundManager::getInstance().positionOfBGM() + kAboutMs + kLandingMs;
  return kAboutMs - std::remainder(landing, kBeatMs);
}

}  // namespace

void FormBattleResult::show(Ref<Battle> battle, Leave leave) {
  auto created = create(std::move(battle), std::move(leave));
  if (!created) return;
  created->art_.initResource(created->scope_, [form = created.get()] {
    core::Util::callFunctionDelay(form->scope_, kOpenDelayMs, [form] { form->open(); });
  });
  media::SoundManager::getInstance().playBattleResultBGM(created->isWin_);
}

FormBattleResult::FormBattleResult(Ref<Battle> battle, Leave leave)
    : Single({.seconds = 0.6, .silent = true}),
      battle_(std::move(battle)),
      leave_(std::move(leave)),
      isWin_(battle_->judge->result() == battle::Result::Won),
      art_(isWin_ ? FormBattleResultResourceManagerWin : FormBattleResultResourceManagerLose),
      drawing_(art_, isWin_ ? "formResultWin" : "formResultLose") {
  name = "FormBattleResult";
}

void FormBattleResult::build() {
  firstStarMs_ = firstStarDelay();
  drawing_.picture(*this, isWin_ ? "winBG" : "loseBG");
  if (isWin_) {
    addCheeringFigures(battle_->starsWon());
  } else {
    sway(addFigure("loseFlower"), 1.2, {prop::scaleY, 0.96});
    sway(addFigure("loseJoker"), 0.16, {prop::scaleY, 1.05});
  }
  buildStars();
  if (isWin_) {
    buildWin();
  } else {
    buildLoss();
  }
}

void FormBattleResult::buildWin() {
  common::RateBox::increaseEventCount();
  drawing_.picture(*this, "winTitleWord");
  award_ = drawing_.field(*this, "award", "0");
  core::Util::callFunctionDelay(scope_, firstStarMs_ + battle_->starsWon() * kBeatMs, [this] { countGold(); });
  auto again = addButton("winOneMore", Exit::Again), next = addButton("next", Exit::Levels);
  addButton("upgrade", Exit::Research);
  ShareBlock::addTo(*this, drawing_, {.stage = battle_->options.stage, .level = battle_->options.level});
  const auto lesson = research::lessonAfter(battle_->options.stage, battle_->options.level);
  if (!lesson) return;
  *research::nextLesson = lesson;
  constexpr double kPale = 0.3;
  // Disables the other buttons that leave the form, so that the player goes to the research. The back key still works.
  for (const auto& other : {again, next}) {
    other->setTouchable(false);
    other->setAlpha(kPale);
  }
  auto hand = make<common::Hand>();
  drawing_.put(*this, hand, "pointer");
  // The hand points from below, so that the icon on the button stays visible.
  hand->setScaleY(-1);
}

static const std::string& reasonFor(battle::Cause cause) {
  if (cause == battle::Cause::NoMoves) return Text::TEXT_LOSE_NO_MOVES;
  return cause == battle::Cause::FlowerWilted ? Text::TEXT_LOSE_FLOWER_WILTED : Text::TEXT_LOSE_TIME_OVER;
}

void FormBattleResult::buildLoss() {
  drawing_.picture(*this, "loseTitleWord");
  drawing_.field(*this, "reason", reasonFor(causeOfDefeat(*battle_)));
  drawing_.field(*this, "advice", adviseAfter(*battle_));
  if (canOfferReborn()) {
    addButton("losePlayOn", Exit::PlayOn);
    drawing_.field(*this, "playOnPrice", std::to_string(battle::WinLossManager::kRebornPrice));
    drawing_.picture(*this, "IconElixir")->setTouchable(false);
  } else {
    drawing_.state = "no-offer";  // without the offer, the other buttons are in the middle
  }
  addButton("loseExit", Exit::Levels);
  addButton("loseShop", Exit::Shop);
  addButton("upgrade", Exit::Research);
}

// Draws the stars as bottles. Those that weren't won are gray, and asleep.
void FormBattleResult::buildStars() {
  int won = battle_->starsWon();
  for (int i = 0; battle_->stars && i < int(std::size(kBottles)); ++i) {
    auto bottle = make<media::Bitmap>(art_.picture(i < won ? kBottles[i] : "glay"));
    bottle->setTouchable(false);
    drawing_.put(*this, bottle, kBottles[i]);
    if (isWin_) dropStar(i < won ? i + 1 : 0, bottle, firstStarMs_ + (i < won ? i : won) * kBeatMs);
  }
}

// `number` counts the stars from 1. It is 0 for a star that wasn't won, which fades in without a sound.
void FormBattleResult::dropStar(int number, const Ref<media::Bitmap>& bottle, double delay) {
  constexpr double kStartScale = 2.2, kBurstFrom = 0.4, kBurstTo = 1.6, kBurstAngle = 40, kBurstSeconds = 0.7;
  media::VexelUtil::pivotInMiddle(*bottle);
  bottle->setVisible(false);
  auto land = [this, number, bottle] {
    forms::playSound("bgs_star_" + std::to_string(number));
    auto burst = make<media::Bitmap>(art_.picture("starBurst"));
    burst->setTouchable(false);
    burst->setPivot(burst->width() / 2, burst->height() / 2);
    burst->setPosition(bottle->x(), bottle->y());
    burst->setScale(kBurstFrom);
    addChildAt(burst, childIndex(bottle.get()));
    Tween::to(
        burst.get(), kBurstSeconds, {{prop::scale, kBurstTo}, {prop::rotation, kBurstAngle}, {prop::alpha, 0}},
        platform::ease::quadOut, {.life = scope_, .completed = [burst] { burst->removeFromParent(true); }});
  };
  core::Util::callFunctionDelay(scope_, delay, [this, number, bottle, land] {
    bottle->setVisible(true);
    if (number) {
      Tween::to(
          bottle.get(), kFallSeconds, {{prop::scale, kStartScale}}, platform::ease::backOut,
          {.life = scope_, .from = true});
      core::Util::callFunctionDelay(scope_, kLandingMs, land);
    } else {
      Tween::to(bottle.get(), 0.3, {{prop::alpha, 0}}, platform::ease::quadOut, {.life = scope_, .from = true});
    }
  });
}

// Adds the image of a figure. Its pivot is at its feet, so that it can lean and stretch.
Ref<platform::DisplayObject> FormBattleResult::addFigure(const char* picture) {
  auto shown = drawing_.picture(*this, picture);
  double width = shown->width(), height = shown->height();
  shown->setTouchable(false);
  shown->setPivot(width / 2, height);
  shown->setPosition(shown->x() + width / 2, shown->y() + height);
  return shown;
}

// Moves an image back and forth as long as the form is open.
void FormBattleResult::sway(const Ref<platform::DisplayObject>& target, double seconds, Tween::EndValue end) {
  Tween::to(target.get(), seconds, {end}, platform::ease::quadOut, {.life = scope_, .endless = true});
}

void FormBattleResult::addCheeringFigures(int stars) {
  constexpr int kConfetti = 16, kMorePerStar = 14;
  constexpr double kLean = 5;
  auto uncle = addFigure("winUncle"), baby = addFigure("winBaby"), flower = addFigure("winFlower");
  sway(uncle, 0.36, {prop::y, uncle->y() - 14});
  sway(baby, 0.27, {prop::y, baby->y() - 12});
  flower->setRotation(-kLean);
  sway(flower, 0.7, {prop::rotation, kLean});
  // in front of the panel, behind everything else
  addChildAt(make<effects::Confetti>(drawing_.at("sky").box, kConfetti + stars * kMorePerStar, firstStarMs_), 1);
}

void FormBattleResult::countGold() {
  static constexpr const platform::Member& gold = platform::member<&FormBattleResult::shownGold_>;
  constexpr double kCountSeconds = 0.8;
  auto show = [this] {
    std::string text = std::to_string(std::lround(shownGold_));
    if (text == award_->text()) return;
    award_->setText(text);
    forms::playSound("bgs_coin");
  };
  Tween::to(
      this, kCountSeconds, {{gold, double(battle_->judge->winAward().gold)}}, platform::ease::quadOut,
      {.life = scope_, .updated = show, .completed = [this] {
         input::DisplayUtil::bounceDisplayObject(award_.get());
       }});
}

Ref<platform::Container> FormBattleResult::addButton(const char* picture, Exit exit) {
  std::string word = std::string(picture) + "_Zi";
  auto group = drawing_.group(*this, {picture, word.c_str()});
  bind(group, [this, exit] { leave(exit); });
  return group;
}

// If the settings demand a connection and an account is logged in, continuing the battle or trying again needs one.
// Leaving never does.
void FormBattleResult::leave(Exit exit) {
  auto go = [this, exit] { close([leave = leave_, exit] { leave(exit); }); };
  if (exit == Exit::PlayOn) return withRebornDiamonds(*this, scope_, go);
  if (exit != Exit::Again) return go();
  scenes::checkOnlineIfNeed(base::ifAlive(scope_, go));
}

void FormBattleResult::onDisposed() {
  art_.clear();
  Single::onDisposed();
}

void closeBattleForms() {
  FormStageStart::destroy();
  FormRebornGuide::destroy();
  FormBattleResult::destroy();
}

}  // namespace battleui
