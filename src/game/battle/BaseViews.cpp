/*
 * Draws the two kinds of bases in a battle, the door with its joker and the flower with an
 * optional character, and animates them as the battle goes on. The shared base class listens to
 * the hits on its own base and to the global joker events. For a hit it plays the common shake and
 * effect, then calls beHurt for the reaction of the particular view; handleJoker turns the course
 * of the battle into moods. Flags for trembling, quiet and a decided battle keep timers and later
 * hits from replacing an animation that matters more. Figures and numbers that must lie over the
 * units go to `above_`.
 */
#include "game/battle/BaseViews.h"

#include "engine/core/GlobalEventManager.h"
#include "engine/core/TickManager.h"
#include "engine/core/Util.h"
#include "engine/forms/Sound.h"
#include "engine/media/BitmapFontDigit.h"
#include "game/effects/BattleSpecialUtil.h"
#include "rules/battle/Battle.h"

namespace battle {
namespace {

using base::make, base::Ref, lane::Joker;

constexpr std::uint32_t kBaseKey = 50002, kHitKey = 100000, kJokerKey = 101;
constexpr double kTrembleMs = 3000, kNumberIntervalMs = 500;

bool chance(double probability) { return base::Random::views().next() < probability; }

}  // namespace

void BaseView::onCreate() {
  View::onCreate();
  setTouchable(false);
  base_->events.add(base::handler(this, &BaseView::handle));
  core::GlobalEventManager::add(this, lane::SYNC_HELL_DOOR_JOKER_ACTION, base::handler(this, &BaseView::handleJoker));
}

void BaseView::handle(lane::UnitEvent event) {
  if (event != lane::UnitEvent::Hurt) return;
  input::DisplayUtil::shakeObj(this, {.times = 5, .amp = 8, .alternates = true, .y = false});
  effects::playOnce(
      scope_, resources::DataLanxModelResource, kHitKey, 0, Ref<platform::Container>(this), hitPosition());
  beHurt();
}

void HellDoorView::onCreate() {
  BaseView::onCreate();
  // The first damage number counts from this value.
  hpAtLastNumber_ = base_->hp();
  resources::DataLanxModelResource.getSingleData(scope_, kBaseKey, [this](const media::ActionTable* actions) {
    // Parts serve as indexes into the table, so a table that doesn't reach Flash is refused.
    // `actions_` then stays null, and the code that adds parts later checks for that.
    if (!actions || (*actions)->size() <= Flash) return;
    actions_ = *actions;
    for (Part part : {Hole, Frame, Vortex}) parts_.push_back(addPart(part));
  });
  joker_ = make<common::SpineFigure>(resources::DataPatientMovieResource, kJokerKey, 0.01);
  drawing_.put(*this, joker_, "joker");
  joker_->hold("ZuanChu");
  joker_->then("DaXiao", 1);
  joker_->then(common::SpineFigure::kIdle);
  core::TickTimerManager::add({scope_, [this] { jokerRandomAction(); }}, 5000);
}

Ref<media::BitmapMovie_Timer> HellDoorView::addPart(Part part) {
  auto movie = make<media::BitmapMovie_Timer>(40, (*actions_)[part]);
  drawing_.put(*this, movie, "door");
  if (part == Vortex) {
    movie->play();
  } else {
    // Parts other than the vortex are still pictures and stay on one frame.
    movie->gotoAndStop(1);
  }
  return movie;
}

void HellDoorView::explode() {
  struct Blast {
    double delay;  // ms
    base::Point at;
    double size;
  };
  static constexpr Blast kBlasts[] = {{0, {-22, 12}, 0.5}, {120, {24, -18}, 0.6}, {240, {-14, -40}, 0.7}};
  constexpr double kCollapseDelay = 350;
  forms::playSound("bgs_gate_fall");
  // The blasts go off after 0, 120 and 240 ms, each larger than the one before. The collapse at
  // 350 ms follows the last of them.
  for (const Blast& blast : kBlasts)
    core::Util::callFunctionDelay(scope_, blast.delay, [this, blast] {
      effects::playEffect(
          scope_, resources::BigBomb, Ref<platform::Container>(this), hitPosition() + blast.at,
          {.scaleX = blast.size, .scaleY = blast.size});
    });
  core::Util::callFunctionDelay(scope_, kCollapseDelay, [this] { collapse(); });
}

void HellDoorView::collapse() {
  constexpr double kSinkDistance = 40;
  if (!actions_) return;
  for (const auto& part : parts_) part->removeFromParent(true);
  // addPart puts the ruins on top of the joker, so they are moved to the bottom of the child list
  // right after.
  parts_ = {addPart(Ruins)};
  setChildIndex(parts_[0].get(), 0);
  platform::Tween::to(
      joker_.get(), 0.3, {{platform::prop::y, joker_->y() + kSinkDistance}}, platform::ease::bounceOut,
      {.life = scope_});
  effects::playEffect(scope_, resources::BigBomb, Ref<platform::Container>(this), hitPosition());
  effects::BattleSpecialUtil::shakeScreen({.times = 20, .amp = 14});
}

void HellDoorView::jokerRandomAction() {
  // A tremble or a quiet mood must not be interrupted. Otherwise the joker plays "QuWei" one time
  // in three and "DaXiao" two times in three.
  if (!isTrembling_ && !isQuiet_) joker_->once(chance(1 / 3.) ? "QuWei" : "DaXiao");
}

void HellDoorView::handleJoker(Joker joker) {
  // The player's victory comes before the test for trembling, so it replaces even a running
  // tremble.
  if (joker == Joker::PlayerWon) {
    isQuiet_ = true;
    return joker_->loop("KuQi");
  }
  if (joker == Joker::Casts) forms::playSound("bgs_joker_alarm");
  if (isTrembling_) return;
  if (joker == Joker::Casts) joker_->once("MoFa");
  if (joker == Joker::PlayerLost) joker_->loop("DaXiao");
  // PlayerLost makes the joker quiet and Idles ends that. Other events leave the flag alone: a
  // quiet joker who casts is still quiet afterwards.
  isQuiet_ = joker == Joker::PlayerLost || (isQuiet_ && joker != Joker::Idles);
}

// The joker trembles while the base is under attack, and for some time after the last hit.
void HellDoorView::beHurt() {
  constexpr double kFlash = 60;
  // addPart runs while the lambda is being made, so the flash shows at once and only its removal
  // waits 60 ms.
  if (actions_ && forms::playSound("bgs_gate_hit"))
    core::Util::callFunctionDelay(scope_, kFlash, [flash = addPart(Flash)] { flash->removeFromParent(true); });
  // Each hit starts the wait again: after hits at 0 and 2000 ms the trembling ends at 5000 ms.
  core::Util::cancelDelay(trembleDelay_);
  trembleDelay_ = core::Util::callFunctionDelay(scope_, kTrembleMs, [this] {
    isTrembling_ = false;
    if (!isQuiet_) joker_->once("DaXiao");
  });
  // Tested before the flag is set, so that only the first hit of a series starts the loop and
  // later ones don't restart it.
  if (!isTrembling_ && !isQuiet_) joker_->loop("ChanDou");
  isTrembling_ = true;
  if (above_) addUpDamage();
}

// Many units strike at the same time, so the damage of half a second is added up and shown as one number.
void HellDoorView::addUpDamage() {
  // The first hit starts the interval; hits during it return here and are covered by the same
  // number.
  if (std::exchange(isAddingUp_, true)) return;
  core::Util::callFunctionDelay(scope_, kNumberIntervalMs, [this] {
    isAddingUp_ = false;
    // exchange returns the old health and stores the current one for the next number. A fall from
    // 1000 to 940.5 gives 59.5, shown as 59. If healing outweighed the damage, `lost` is negative,
    // and the test below keeps it from the unsigned conversion.
    double lost = std::exchange(hpAtLastNumber_, base_->hp()) - base_->hp();
    if (lost >= 1) raiseNumber(std::uint32_t(lost));
  });
}

// The number rises between the joker and the health bar of the base, above the heads of the units, so that it covers no
// face. Each number is visible for two intervals, so two are shown at a time, one below the other.
void HellDoorView::raiseNumber(std::uint32_t lost) {
  constexpr int kDigitWidth = 13;
  constexpr std::uint32_t kGold = 0xFFE25A;
  auto number = make<media::BitmapFontDigit>(drawing_.atlas().series("IconDigit_"), kDigitWidth);
  number->setCount(lost);
  media::VexelUtil::tint(*number, kGold);
  drawing_.put(*above_, number, "blow");
  // The width depends on the digits, so this comes after setCount. Long and short numbers then end
  // at the same x.
  number->setX(number->x() - number->width());
  // The tween counts in seconds: 2 * 500 / 1000 makes one second.
  platform::Tween::to(
      number.get(), 2 * kNumberIntervalMs / 1000, {{platform::prop::y, drawing_.at("blowEnds").box.y}},
      platform::ease::linear,
      {.life = scope_, .completed = [number = number.get()] { number->removeFromParent(true); }});
}

base::Point HellDoorView::hitPosition() const {
  const auto& door = drawing_.at("door");
  return {door.box.x, door.box.y - 40};
}

void FlowerView::onCreate() {
  BaseView::onCreate();
  flower_ = make<common::HeartFlowerViewSpine>(style_.flower);
  drawing_.put(*this, flower_, "flower");
  mirrorOpponent(*flower_);
  if (style_.character != kNoCharacter) {
    character_ = make<common::PVPCharacterShowMovie>(style_.character);
    // The character lies on `above_`, which must be set if the style names one. It isn't a child
    // of this view, so onDisposed has to remove it.
    drawing_.put(*above_, character_, "character");
    mirrorOpponent(*character_);
  }
  core::TickTimerManager::add({scope_, [this] { randomAction(); }}, 10000);
  core::GlobalEventManager::add(
      this, Battle::SYNC_OPEN_FORM_BATTLE_RESULT, base::handler(this, &FlowerView::handleResult));
}

// Reflects an opponent's figure about x = 362, so one at 600 moves to 124 and faces the other way.
// The figure must have been placed before.
void FlowerView::mirrorOpponent(platform::DisplayObject& figure) const {
  constexpr double kTwiceMiddle = 724;
  if (isOwn()) return;
  figure.setX(kTwiceMiddle - figure.x());
  figure.setScaleX(-figure.scaleX());
}

void FlowerView::randomAction() {
  if (isOver_) return;
  // The two chances are drawn separately, so both, one or neither may move.
  if (character_ && chance(0.2)) character_->toFun();
  if (chance(0.2)) flower_->toFun();
}

void FlowerView::setCharacterShown(bool shown) {
  if (character_) character_->setVisible(shown);
}

void FlowerView::wilt() {
  flower_->toDeath();
  if (character_) character_->toDefeat();
}

// A draw counts as a defeat for both players: both flowers wilt.
void FlowerView::handleResult(Result result) {
  if (result == Result::Drawn) wilt();
}

void FlowerView::handleJoker(Joker joker) {
  isOver_ = joker == Joker::PlayerWon || joker == Joker::PlayerLost;
  // The player's own flower wilts when the player loses, the opponent's when the player wins. On
  // the other side the flower idles and the character cheers. Events that decide nothing bring
  // both back to idle.
  if (joker == (isOwn() ? Joker::PlayerLost : Joker::PlayerWon)) return wilt();
  flower_->toIdle();
  if (!character_) return;
  if (isOver_) return character_->toCheer();
  character_->toIdle();
}

void FlowerView::beHurt() {
  // Once a side has won, a late hit must not replace wilting or cheering. The shake and the hit
  // effect come from BaseView::handle and still appear.
  if (isOver_) return;
  forms::playSound("bgs_flower_hit");
  flower_->toHurt();
  if (character_) character_->toHurt();
}

base::Point FlowerView::hitPosition() const { return {flower_->x(), flower_->y() - 40}; }

void FlowerView::onDisposed() {
  if (character_) character_->removeFromParent(true);
  above_ = nullptr;
}

}  // namespace battle
