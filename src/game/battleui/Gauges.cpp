/*
 * Builds the gauges of a battle and keeps them in step with its state. onCreate() creates the
 * parts and then registers update() for every frame; from there the battle is polled, and nothing
 * has to report a change. Bars and some numbers approach their real values over several frames, so
 * what is displayed can lag behind the rules. Input runs the other way: taps on the eye and on the
 * magic bottle act on the battle, and the next update shows the effect. The bases and the score
 * are placed in above_, the rest in this view.
 */
#include "game/battleui/Gauges.h"

#include <fmt/format.h>

#include "engine/config/ConfigDynamic.h"
#include "engine/core/TimeUtil.h"
#include "engine/forms/Sound.h"
#include "engine/forms/Toast.h"
#include "engine/texts/Text.h"
#include "game/battleui/EyeTipsMovie.h"
#include "game/battleui/PowerBox.h"
#include "game/guide/GuideManager.h"
#include "platform/time/Clock.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Ui.h"

namespace battleui {
namespace {

using base::make, base::Ref;
using battle::Powers;
using texts::Text;

constexpr std::uint32_t kWhite = 0xFFFFFF, kRed = 0xFF0000, kMagenta = 0xFF00FF;

// The left base belongs to the enemy, so its fall is a win for the player.
battle::Result resultWhenBeaten(arena::Side side) {
  return side == arena::Side::Left ? battle::Result::Won : battle::Result::Lost;
}

// Moves the end of the bar a part of the way to its new place. Called in every frame.
void glide(platform::DisplayObject& bar, double share) {
  // Each frame covers 15% of the remaining distance: from 1 toward 0.5, the bar shows 0.925, then
  // about 0.861. Such steps would never quite arrive, so a distance below 0.002 is covered at
  // once.
  double shown = media::VexelUtil::filledShare(bar), distance = std::clamp(share, 0., 1.) - shown;
  media::VexelUtil::fillBar(bar, shown + (std::abs(distance) < 0.002 ? distance : distance * 0.15));
}

}  // namespace

HpBarTop::HpBarTop(const resources::Drawing& drawing, const char* back, const char* bar, bool leftAnchored) {
  auto under = make<media::Bitmap>(drawing.atlas().picture(back));
  bar_ = make<media::Bitmap>(drawing.atlas().picture(bar));
  addChild(under);
  addChild(bar_);
  setTouchable(false);
  // Mirrored, the bar shrinks toward the opposite end.
  if (!leftAnchored) media::VexelUtil::mirror(*bar_);
}

void HpBarTop::setRatio(double ratio) { glide(*bar_, ratio); }

void Gauges::onCreate() {
  View::onCreate();
  name = "gauges";
  timeBar_ = drawing_.picture(*this, "TimeBar");
  movesBar_ = drawing_.picture(*this, "HpBar");
  manaBar_ = drawing_.picture(*this, "MagicBar");
  drawing_.picture(*this, "EyeBack");
  // While the eye isn't ready, a tap does nothing. Lacking mana is explained with a toast, and the
  // sound plays only if the tips were really given.
  addChild(make<EyeTipsMovie>(drawing_, [this] {
    if (!battle_.board->eyeTips.isReady()) return;
    if (battle_.lane->mana.mp() < config::ConfigDynamic::EYE_TIPS_CONSUME_MAGIC_COUNT)
      return forms::toastOnce(Text::TEXT_MP_NOT_ENOUGH);
    if (battle_.board->eyeTips.doEyeTips()) forms::playSound("bgs_purchase_success");
  }));
  magicBottle_ = make<media::BitmapMovie_Timer>(100, drawing_.atlas().movie("Action_00"));
  drawing_.put(*this, magicBottle_, "Action_00");
  bind(magicBottle_, [this] { useBottle(); });
  constexpr int kDigitWidth = 13;
  magicBottleCount_ = make<media::BitmapFontDigit>(drawing_.atlas().series("IconDigit_"), kDigitWidth);
  drawing_.put(*this, magicBottleCount_, "bottleCount");
  // Lets a tap on the digits reach the bottle instead of stopping at the number.
  magicBottleCount_->setTouchable(false);
  moves_ = drawing_.field(*this, "moves");
  mana_ = drawing_.field(*this, "mana");
  // Without a time limit clock_ stays empty, which showClock() takes as the sign to do nothing.
  if (battle_.judge->levelTimeLimit() > 0) clock_ = drawing_.field(*this, "clock");
  buildBases();
  // Also inserted at index 0 of above_, so the score ends up beneath the bases. In other battles
  // score_ stays empty and showScore() returns at once.
  if (battle_.hazards->special && drawing_.state == "challenge") buildScore();
  frame().add(base::handler(this, &Gauges::update));
  // Fills in the texts right away instead of waiting for the next frame. All fields must exist by
  // now.
  update();
}

void Gauges::buildBases() {
  hpLeft_ = drawing_.field(*this, "hpGerms");
  hpRight_ = drawing_.field(*this, "hpOwn");
  barLeft_ = make<HpBarTop>(drawing_, "HpBarUpBack", "HpBarUp");
  barRight_ = make<HpBarTop>(drawing_, "HpBarUpBack", "HpBarUp", false);
  constexpr base::Point kBarLeft{115, 16}, kBarRight{493, 16};
  barLeft_->setPosition(kBarLeft.x, kBarLeft.y);
  barRight_->setPosition(kBarRight.x, kBarRight.y);
  auto bases = make<platform::Container>();
  // The numbers come after the bars, so that they are drawn on top of them.
  for (const auto& part : std::initializer_list<Ref<platform::DisplayObject>>{barLeft_, barRight_, hpLeft_, hpRight_})
    bases->addChild(part);
  above_->addChildAt(bases, 0);
}

// The score is above the lane, so that neither soldiers nor the nurse cover it.
void Gauges::buildScore() {
  auto panel = make<platform::Container>();
  above_->addChildAt(panel, 0);
  // Both lines use the same background picture, whose place is known only for the first line. It
  // is shifted by the vertical distance between the icons: with icons at y 40 and 70, the second
  // background sits 30 lower.
  auto line = [this, &panel = *panel](const char* icon, const char* field) {
    auto back = make<media::Bitmap>(drawing_.atlas().picture("IconScoreBack"));
    const base::Rect& first = drawing_.at("IconScoreBack").box;
    const base::Rect& place = drawing_.at(icon).box;
    media::VexelUtil::put(panel, back, {first.x, first.y + place.y - drawing_.at("IconLvBig").box.y});
    drawing_.picture(panel, icon);
    return drawing_.field(panel, field);
  };
  level_ = line("IconLvBig", "challengeLevel");
  score_ = line("IconScoreBig", "challengeScore");
}

void Gauges::update() {
  showMoves();
  showMana();
  showClock();
  showBases();
  showScore();
}

// Runs every frame, so an unchanged text must return early, or the field would bounce without end.
// The first text appears without a bounce.
void Gauges::updateText(const Ref<platform::TextField>& field, const std::string& text) {
  if (field->text() == text) return;
  bool first = field->text().empty();
  field->setText(text);
  if (!first) input::DisplayUtil::bounceDisplayObject(field.get());
}

// While `on`, the field is red, and shakes every 1.5 seconds.
void Gauges::showAlarm(const Ref<platform::TextField>& field, bool on, double amplitude, double& nextShake) {
  field->setColor(on ? kRed : kWhite);
  double now = platform::Clock::now();
  // The caller owns nextShake, so mana and health keep separate rhythms. It starts at 0, which
  // makes the first alarm shake immediately; an alarm that goes off and on again still waits for
  // the rest of the interval.
  if (!on || now < nextShake) return;
  constexpr double kShakeIntervalMs = 1500;
  nextShake = now + kShakeIntervalMs;
  input::DisplayUtil::shakeObj(field.get(), {.times = 10, .amp = amplitude});
}

void Gauges::showMoves() {
  const auto& steps = battle_.board->steps;
  if (!steps.isGemStepsLimit()) return updateText(moves_, Text::TEXT_BATTLE_MOVES + "  \u221e/\u221e");
  updateText(moves_, fmt::format("{} {}/{}", Text::TEXT_BATTLE_MOVES, steps.curGemSteps(), steps.maxGemSteps()));
  // The cast prevents integer division, which would turn 3 of 10 moves into an empty bar.
  glide(*movesBar_, steps.curGemSteps() / double(steps.maxGemSteps()));
}

// Mana is low if it isn't enough for the most expensive magic.
void Gauges::showMana() {
  const auto& mana = battle_.lane->mana;
  updateText(mana_, fmt::format("{}/{}", mana.mp(), mana.maxMp()));
  glide(*manaBar_, mana.mp() / double(std::max(mana.maxMp(), 1)));
  int highestCost = 0;
  // If the magics cost 20, 35 and 50, mana counts as low at 49 but not at 50.
  for (const auto& magic : PowerBox::magics()) highestCost = std::max(highestCost, battle_.powers.cost(magic.power));
  bool isLow = mana.mp() < highestCost;
  showAlarm(mana_, isLow, 5, nextManaShake_);
  auto bottleCount = std::uint32_t(battle_.career->itemCount(battle_.powers.itemOf(Powers::MagicBottle)));
  // A counter that has no digits yet is filled even if its count already matches, as it may with
  // zero bottles.
  if (bottleCount != magicBottleCount_->count() || !magicBottleCount_->numChildren())
    magicBottleCount_->setCount(bottleCount);
  bool canHelp = isLow && !battle_.powers.isUsedUp(Powers::MagicBottle);
  // Acts only when the state changes. Restarting the movie in every frame would hold it at its
  // beginning.
  if (canHelp == magicBottle_->isPlaying()) return;
  if (canHelp) {
    magicBottle_->gotoAndPlay(1);
  } else {
    magicBottle_->gotoAndStop(1);
  }
  if (canHelp && !guide::GuideManager::IS_GUIDING) profile::Progress::setFlag("mpGuide");
}

// The clock bounces every second, and more strongly in the last ten seconds. Once it has changed its color, it keeps it
// even if the player wins time back.
void Gauges::showClock() {
  constexpr int kLastMinute = 60, kLastSeconds = 10;
  if (!clock_) return;
  int limit = battle_.judge->levelTimeLimit();
  // The limit is in seconds, the elapsed time in milliseconds.
  double left = std::max(limit - battle_.judge->curTimeTotal() / 1000., 0.);
  media::VexelUtil::fillBar(*timeBar_, left / limit);
  if (left <= kLastMinute) clock_->setColor(kMagenta);
  // Rounded up, so zero appears only when the time is really over.
  std::string text = core::TimeUtil::formatSecondString(std::ceil(left));
  // The strong bounce belongs to a change within the last ten seconds: 10.2 seconds left read as
  // 11, 9.9 read as 10, and that change is the first strong one. An unchanged text goes to
  // updateText(), which ignores it.
  if (left > kLastSeconds || text == clock_->text()) return updateText(clock_, text);
  clock_->setText(text);
  input::DisplayUtil::bounceDisplayObject({}, clock_.get(), {.from = 2}, {});
}

void Gauges::showScore() {
  if (!score_) return;
  int level = battle_.hazards->special->curChallengeLevel(), score = battle_.hazards->special->score.score();
  updateText(
      level_, level == hazards::AISpecialManager::CHALLENGE_MAX_LEVEL ? "Lv.Max" : fmt::format("Lv.{}", level + 1));
  // Adds a tenth of the difference, but at least 1, and stops at the real score: toward 100 it
  // shows 10, 19, 27. A score that drops is shown at once.
  shownScore_ = std::min<double>(score, shownScore_ + std::max(1., (score - shownScore_) * 0.1));
  score_->setText(std::to_string(int(shownScore_)));
}

void Gauges::showBases() {
  auto show = [this](arena::Side side, double maxHp, const auto& field, const auto& bar) {
    const auto* base = battle_.lane->baseOf(side);
    // A missing base counts as having no hit points.
    double hp = base ? base->hp() : 0;
    bool isBeaten = battle_.judge->result() == resultWhenBeaten(side);
    // The base of a player who has lost is shown with no hit points. It may still have some, because time has run out,
    // or because it was destroyed only on the other player's device.
    if (isBeaten && (battle_.mode.isVersus() || side == arena::Side::Right)) hp = 0;
    // The displayed number approaches the real one step by step.
    double& shown = shownHp_[int(side)];
    // Negative marks a number not shown yet, which starts at the real value. After that a fifth of
    // the difference is covered per frame, so 1000 falling to 500 shows 900, then 820, and the
    // last step of less than 2 is taken whole.
    shown = shown < 0 || std::abs(hp - shown) < 2 ? hp : shown + (hp - shown) * 0.2;
    field->setText(std::to_string(std::int64_t(shown)) + "/" + std::to_string(std::int64_t(maxHp)));
    // Gets the real value, because the bar does its own gliding.
    bar->setRatio(hp / std::max(maxHp, 1.));
    // Also the real value, so the alarm doesn't wait for the displayed number to catch up.
    return hp;
  };
  if (battle_.isEnemyBaseGoal())
    show(arena::Side::Left, battle_.lane->baseOf(arena::Side::Left)->data->maxHp_final(), hpLeft_, barLeft_);
  else {
    hpLeft_->setText("\u221e/\u221e");
    barLeft_->setVisible(false);
  }
  double maxHp = battle_.playerBaseHp();
  // Exactly half already counts as low: 500 of 1000 raises the alarm.
  bool isLow = show(arena::Side::Right, maxHp, hpRight_, barRight_) <= maxHp / 2;
  showAlarm(hpRight_, isLow, 20, nextHpShake_);
}

void Gauges::useBottle() {
  // Checked before use(), so that no bottle is spent on full mana.
  if (battle_.lane->mana.isMpFull()) return forms::toastOnce(Text::TEXT_MP_IS_FULL);
  switch (battle_.powers.use(Powers::MagicBottle)) {
    case Powers::Answer::Done:
      forms::playSound("bgs_cell_generator");
      // Kept in a member, because the trail has to outlive this call. The next bottle replaces it.
      bottleTrail_ = make<media::TweenShadowVexel>(magicBottle_.get(), 80, 1500, 2.5);
      bottleTrail_->start({.duration = 1500});
      profile::logUsage(profile::Usage::Powers, 2001);
      break;
    case Powers::Answer::ItemLacking:
      forms::toastOnce(Text::TEXT_ITEM_NOT_ENOUGH);
      return offerItem_(battle_.powers.itemOf(Powers::MagicBottle));
    case Powers::Answer::UsedUp:
      forms::toastOnce(Text::TEXT_PVP_MAGIC_BOTTLE_ONCE_ONLY);
      break;
    // Other answers leave the tap without any reaction.
    default:
      break;
  }
}

}  // namespace battleui
