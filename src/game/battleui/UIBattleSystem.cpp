/*
 * Creates the pause button and the three buttons that slide out from behind it, and turns taps
 * into calls on the battle, the sound settings and `leave_`. The pause button and the back key
 * both go through `setPaused`, which holds the state and keeps the battle, the music, the guide
 * and the pictures in step with it. A frame handler lights or darkens the pause button by the
 * battle's own state.
 */
#include "game/battleui/UIBattleSystem.h"

#include "engine/core/GlobalEventManager.h"
#include "engine/forms/Sound.h"
#include "engine/input/KeyboardManager.h"
#include "engine/media/SoundManager.h"
#include "game/guide/GuideManager.h"
#include "game/rewards/FormHelp.h"
#include "rules/profile/Player.h"

namespace battleui {
namespace {

using platform::Tween;
using profile::Player;
namespace prop = platform::prop;

}  // namespace

void UIBattleSystem::onCreate() {
  View::onCreate();
  name = "UIBattleSystem";
  auto paused = drawing_.in("paused");
  sound_ = paused.picture(*this, "BtnMusicOpen");
  menu_ = paused.picture(*this, "BtnMainMenu");
  pause_ = drawing_.in("campaign").picture(*this, "BtnLevelPause");
  help_ = paused.picture(*this, "ask");
  for (const auto& button : {sound_, menu_, help_}) button->setVisible(false);
  showSound();
  bind(pause_, [this] { setPaused(!paused_); }, input::Press::Shrink, "");
  // Touch is switched off before `leave_` runs, so that a second tap can't leave twice.
  bind(menu_, [this] {
    setTouchable(false);
    leave_();
  });
  bind(sound_, [this] { toggleSound(); });
  bind(help_, [this] { rewards::FormHelp::show(battle_.scene().firstHelpPage()); });
  auto back = [this] {
    if (stage() && stage()->input()) setPaused(!paused_);
  };
  input::KeyboardManager::regKeyBackFuncSoft(this, {scope_, back});
  // The button is dark while the banner blocks it. Only then, the battle is paused, but doesn't look frozen.
  auto update = [this] {
    media::VexelUtil::setLit(*pause_, !battle_.isGamePaused() || battle_.isShownFrozen(battle::Whole));
  };
  frame().add({scope_, update});
}

void UIBattleSystem::setPaused(bool paused) {
  // Resuming is accepted even while the view is invisible; only the start of a pause is refused.
  if (paused_ == paused || (paused && !visible())) return;
  paused_ = paused;
  forms::playSound(paused ? "bgs_pause" : "bgs_resume");
  media::SoundManager::getInstance().dimBGM(paused);
  if (paused) {
    // Sets and lifts the reason `Menu` only, so a pause for another reason is left to the code
    // that set it.
    battle_.pause(battle::PauseReason::Menu);
  } else {
    battle_.resume(battle::PauseReason::Menu);
  }
  core::GlobalEventManager::dispatchEvent(guide::GuideManager::SYNC_GUIDE_WAITING_STATUS, paused);
  pause_->setBitmapData(drawing_.atlas().picture(paused ? "BtnLevelResume" : "BtnLevelPause"));
  menu_->setBitmapData(drawing_.atlas().picture(battle_.isLostByLeaving() ? "BtnLeaveForHeart" : "BtnMainMenu"));
  for (const auto& [button, name] : {std::pair{sound_, "BtnMusicOpen"}, {menu_, "BtnMainMenu"}, {help_, "ask"}}) {
    // The target comes from the drawing, since the button's own x changes during a slide. Hidden
    // buttons lie at the x of the pause button.
    double shown = drawing_.in("paused").at(name).box.x, hidden = pause_->x();
    if (paused) {
      button->setX(hidden);
      button->setAutoAlpha(0.01);
    }
    button->setTouchable(false);  // a second tap on the pause button must not hit a button that slides past it
    // The callback reads `paused_` when the slide ends, so the buttons become touchable only if
    // the pause still lasts.
    Tween::to(
        button.get(), 0.3, {{prop::x, paused ? shown : hidden}, {prop::autoAlpha, paused ? 1. : 0.}},
        platform::ease::quadOut, {.life = scope_, .completed = [this, button] { button->setTouchable(paused_); }});
  }
}

void UIBattleSystem::showSound() {
  sound_->setBitmapData(drawing_.atlas().picture(Player::bgMusicVolume() > 0 ? "BtnMusicOpen" : "BtnMusicClose"));
}

void UIBattleSystem::toggleSound() {
  // The music volume alone decides the direction: 0.4 becomes 0, and 0 becomes 1, for music and
  // effects alike.
  double volume = Player::bgMusicVolume() > 0 ? 0 : 1;
  Player::setBgMusicVolume(volume);
  Player::setEffectMusicVolume(volume);
  showSound();
}

}  // namespace battleui
