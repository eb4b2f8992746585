/*
 * Supplies the steps in which a challenge run differs from other battles. Preparing sets up the
 * battle in challenge mode with the requested items, `begin` connects the clock events and opens
 * the start form, and `showResult` ends the run. The clocks are display objects above the scene;
 * their handlers and flights are tied to the scene's life.
 */
#include "game/challenge/ChallengeBehavior.h"

#include "engine/core/GlobalEventManager.h"
#include "engine/core/Util.h"
#include "engine/forms/Input.h"
#include "engine/media/FontManager.h"
#include "game/battle/GemScene.h"
#include "game/battleui/BattleForms.h"
#include "game/battleui/FormChallengeResult.h"
#include "game/battleui/GoalView.h"
#include "game/common/LevelUpForms.h"
#include "game/effects/BattleSpecialUtil.h"
#include "rules/profile/Challenge.h"

namespace challenge {

using battle::GemScene;
using board::GemCoord, board::ModelGem;
using media::VexelUtil::put;

namespace {

base::Ref<media::Bitmap> makeClock() {
  constexpr int kClockIcon = 23;
  return base::make<media::Bitmap>(battleui::goalIcon(kClockIcon));
}

// Shows a clock on the gem until the gem is removed. Like the gem, the clock is hidden while it is above the board.
void addClock(GemScene& scene, ModelGem& model) {
  // The reference keeps the model alive as long as the handler exists, so its state can still be
  // read after the gem has left the board.
  base::Ref<ModelGem> gem(&model);
  static constexpr base::Point kCorner{25, 15};
  auto clock = put(scene.above(), makeClock());
  // The clock is captured as a plain pointer, because a counted reference inside its own frame
  // handler would keep the clock alive forever.
  auto follow = [gem, clock = clock.get()] {
    if (!gem->isValid() || gem->isRemoving) return clock->removeFromParent(true);
    // `kCorner` is where the middle of the clock goes: for a gem at (100, 200), that is (125,
    // 215).
    base::Point at = gem->position() + kCorner;
    clock->setPosition(at.x - clock->width() / 2, at.y - clock->height() / 2);
    clock->setVisible(gem->position().y > GemCoord::INIT_Y);
  };
  clock->frame().add({scene.life(), follow});
}

// The clock flies to the time bar, with the seconds that it gives back.
void flyClock(GemScene& scene, ModelGem& gem) {
  constexpr base::Point kTimeBar{350, 600};
  auto gain = base::make<platform::Container>();
  double width = put(*gain, makeClock())->width();
  // The text is fixed here and not read from the rules, so it has to be changed together with the
  // seconds that a clock gives back.
  put(*gain, base::make<platform::TextField>(60, 40, "+2", media::FontManager::BITMAP_FONT_STAGE_TXT, 36, 0xFFFFFF),
      {width, 0});
  effects::fly(
      scene.life(), base::Ref<platform::Container>(&scene.above()),
      {.from = gem.position(), .to = kTimeBar, .seconds = TimeFragmentManager::kFlightMs / 1000., .carried = gain});
}

void begin(GemScene& scene) {
  // The event passes only the gem; the wrapper adds the scene that both handlers need.
  auto listen = [&scene](core::Event<ModelGem&> event, void (*act)(GemScene&, ModelGem&)) {
    core::GlobalEventManager::add(&scene, event, {scene.life(), [&scene, act](ModelGem& gem) { act(scene, gem); }});
  };
  listen(TimeFragmentManager::EVENT_TIME_FRAGMENT_PLACED, addClock);
  listen(TimeFragmentManager::EVENT_TIME_FRAGMENT_CANCEL, flyClock);
  // The battle's `Start` pause is lifted when the form calls back. If the scene is gone by then,
  // the call does nothing.
  auto start = base::ifAlive(scene.life(), [&scene] { scene.battle().resume(battle::PauseReason::Start); });
  battleui::FormStageStart::show(base::Ref<battle::Battle>(&scene.battle()), start);
}

// The profile already has the result. If the run has raised the player's level, the menu announces it.
void showResult(GemScene& scene, battle::Result) {
  constexpr double kResultDelayMs = 1000;
  // A copy, because the form opens after a delay and shouldn't need the scene or the judge by
  // then.
  const battle::RunResult run = scene.battle().judge->run();
  int level = profile::Challenge::getVSChallengeLevel();
  // Only stored here, and only after a rise: from 4 to 5 stores 5, while an unchanged 5 stores
  // nothing.
  if (level > run.levelBefore) *common::FormChallengeLevelUp::CHALLENGE_NEED_LEVEL_UP_LEVEL = level;
  // Input is held from now on, through the white flash and the delay, and is released just before
  // the form opens.
  auto show = [run, hold = forms::InputHold::take()] {
    hold.release();
    battleui::FormChallengeResult::show(run);
  };
  effects::BattleSpecialUtil::playColorMaskOnScene(scene.life(), 0xFFFFFF, 0.5, [=, life = scene.life()] {
    core::Util::callFunctionDelay(life, kResultDelayMs, show);
  });
}

}  // namespace

battle::BattleBehavior challengeBehavior() {
  return {
      .prepare =
          [](const base::Life& life, const scenes::Battle& request, battle::BattleBehavior::Callback prepared) {
            battle::Battle::prepare(
                life, request.stage, request.level, arena::Mode::Challenge, std::move(prepared), {}, request.items);
          },
      .begin = begin,
      .over = showResult};
}

}  // namespace challenge
