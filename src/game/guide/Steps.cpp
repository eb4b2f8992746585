/*
 * Holds the functions that scripts can call, and the table that gives them their names.
 * `queueSteps` looks up each call of a script in this table and turns it into a step with its
 * arguments. The function itself runs later, when the guide plays the queue. Some functions work
 * on the guide, with its dialog box, masks and movies, and others on the battle with its board and
 * hazards. A function that takes time uses `waitFor` and has to call `done` even if it fails,
 * because the next step waits for that.
 */
#include "game/guide/Steps.h"

#include <fmt/format.h>
#include <algorithm>
#include <iterator>
#include <stdexcept>

#include "base/Log.h"
#include "engine/core/GuideEvents.h"
#include "engine/core/Util.h"
#include "engine/forms/HintMovie.h"
#include "engine/media/BitmapMovie.h"
#include "engine/resources/AssetTables.h"
#include "engine/resources/Skeletons.h"
#include "game/common/FormConfirmShop.h"
#include "game/effects/BattleSpecialUtil.h"
#include "game/guide/Arguments.h"
#include "game/guide/GuideManager.h"
#include "game/guide/Script.h"
#include "game/scenes/Services.h"
#include "rules/profile/Items.h"
#include "rules/profile/Progress.h"

// To add a call for scripts, write a function here, and add it to the table at the end. The parameters determine which
// arguments scripts may write, see `Arguments.h`. Parameters without a name have no effect, except `Delay` and
// `WaitFlag`.
namespace guide {
namespace {

using battle::Battle, battle::PauseReason;
using board::GemMapData, board::MoveLimit;
using Gradient = forms::HintMovie::Gradient;
using Guide = GuideManager;
using String = const std::string&;

// --- talk ---

void setTalkMan(Guide& guide, int speaker, String name, String words, bool left, Optional<bool> ignoresTouches) {
  // `talk` also shows a hidden guide. With `ignoresTouches`, input stays off until a later call,
  // such as `setStageMouse`, turns it on again. If none does, the guide ends after
  // `kMaxStuckSeconds`.
  guide.talk().setTalkMan(speaker, name, words, left);
  if (ignoresTouches) guide.holdInput(true);
}
void setTalkContent(Guide& guide, String words, bool left, Optional<bool> ignoresTouches) {
  guide.talk().setTalkContent(words, left);
  if (ignoresTouches) guide.holdInput(true);
}
void removeTalkMan(Guide& guide, bool left) { guide.talk().removeTalkMan(left); }
void focusTalkMan(Guide& guide, bool left) { guide.talk().focusTalkMan(left); }

void show(Guide& guide, WaitFlag, Optional<bool> isLate, Optional<double, 1000.> milliseconds) {
  // A late call gets at least 1 ms, because `later` would run it immediately at 0. Without
  // `isLate`, the given time is ignored.
  guide.later(isLate ? std::max<double>(milliseconds, 1) : 0, [&guide] {
    guide.setShown(true);
    guide.showTalk(true);
  });
}
// This hides the whole guide, while `hideUI` only lowers the dialog box.
void hide(Guide& guide, WaitFlag) { guide.setShown(false); }
void hideUI(Guide& guide, WaitFlag) { guide.showTalk(false); }

// --- movies ---

void addMovie(Guide& guide, int id, String name, double x, double y, Optional<bool>) {
  guide.waitFor([&](const std::function<void()>& done) {
    // The callback can run after this step has returned, so it holds copies of the name and the
    // position.
    auto add = [&guide, name, x, y, done](const media::AnimationRes* frames) {
      if (frames) {
        auto movie = base::make<media::BitmapMovie_Timer>(40, *frames);
        movie->setPosition(x, y);
        movie->play();
        guide.addMovie(name, movie);
      }
      // Also called if there are no frames, so the guide goes on without the movie.
      done();
    };
    resources::DataDialogMovieResource.getSingleData(guide.life(), std::uint32_t(id), add);
  });
}

void addSpineMovie(Guide& guide, int id, String name, double x, double y, String animation, Optional<bool> endless) {
  guide.waitFor([&](const std::function<void()>& done) {
    // The same pattern as in `addMovie`: a null figure adds nothing, but `done` is still called.
    auto add = [&guide, name, x, y, done](const base::Ref<platform::SkeletonAnimation>& figure) {
      if (figure) {
        figure->setPosition(x, y);
        guide.addMovie(name, figure);
      }
      done();
    };
    resources::createSimpleAnimationMovie(guide.life(), std::uint32_t(id), add, animation, endless);
  });
}

// Points at a rectangle, whose middle is at `x` and `y`.
void addHintMovie(
    Guide& guide, String name, double x, double y, double width, double height, Optional<double, 0.5> shrink,
    Optional<int, 150> interval, Optional<double, 10.> thickness, Gradient gradient) {
  forms::HintMovie::Options style{.shrink = shrink, .interval = interval, .thickness = thickness, .gradient = gradient};
  guide.addHintMovie(name, base::make<forms::HintMovie>(base::Point{x, y}, width, height, style));
}
// Here the middle is given as an offset from a point: with the point (300, 200) and the offsets 20
// and -10, it is at (320, 190).
void addHintMovie2(
    Guide& guide, String name, base::Point from, double right, double down, double width, double height,
    Optional<double, 0.5> shrink, Optional<int, 150> interval, Optional<double, 10.> thickness, Gradient gradient) {
  addHintMovie(guide, name, from.x + right, from.y + down, width, height, shrink, interval, thickness, gradient);
}

// Moves the movie to this point and back, again and again. Lessons do this with a finger that shows a swap.
void moveMovie(Guide& guide, String name, double x, double y) {
  constexpr double kMoveSeconds = 0.7;
  namespace prop = platform::prop;
  // A name without a movie is ignored. The movement has no end of its own, so it is bound to the
  // life of the guide.
  if (auto* movie = guide.movie(name))
    platform::Tween::to(
        movie, kMoveSeconds, {{prop::x, x}, {prop::y, y}}, platform::ease::quadOut,
        {.life = guide.life(), .endless = true});
}

// Serves three names in the table, since hint movies and skeletons are also removed by their
// names.
void removeMovie(Guide& guide, String name) { guide.removeMovie(name); }

void screenShake(Guide&) { effects::BattleSpecialUtil::shakeScreen(); }
void screenFlicker(Guide&, Optional<int, 0x66CCFF> color, Optional<double, 1.> seconds) {
  // Bound to the program and not to the guide, so the end of the guide doesn't cut the effect off.
  effects::BattleSpecialUtil::playColorMaskOnScene(base::Scope::program(), std::uint32_t(color.value), seconds);
}

// --- masks ---

void addMask(Guide& guide, String name, Optional<bool> maskOnly, Optional<int> color, Optional<double, 0.5> alpha) {
  guide.addMask(name, {.maskOnly = maskOnly, .fillColor = std::uint32_t(color.value), .fillAlpha = alpha});
}
void removeMask(Guide& guide, String name, Optional<bool> isLate, Optional<double, 1000.> milliseconds) {
  // The name is copied, and looked up only when the time is over. If another mask has been added
  // under this name by then, that one is removed.
  guide.later(isLate ? std::max<double>(milliseconds, 1) : 0, [&guide, name] { guide.masks().remove(name); });
}

void addHole(Guide& guide, String mask, double x, double y, double width, double height, Optional<bool> isCircle) {
  // A step for a mask that doesn't exist does nothing, here and in the functions below, so a wrong
  // mask name in a script raises no error.
  if (ScreenBlock* found = guide.masks().find(mask)) found->addHole(x, y, width, height, isCircle);
}
void addHoleSimply(
    Guide& guide, String mask, double x, double y, double width, double height, Optional<bool> isCircle) {
  if (ScreenBlock* found = guide.masks().find(mask)) found->addHoleSimply(x, y, width, height, isCircle);
}
void addHole2(
    Guide& guide, String mask, base::Point from, double width, double height, Optional<double> right,
    Optional<double> down, Optional<bool> isCircle) {
  // The offsets move the middle of the hole. With a point at x = 441, an offset of 10 and a width
  // of 90, the hole reaches from 406 to 496.
  addHole(guide, mask, from.x + right, from.y + down, width, height, isCircle);
}
void addHoleSimply2(
    Guide& guide, String mask, base::Point from, double width, double height, Optional<double> right,
    Optional<double> down, Optional<bool> isCircle) {
  addHoleSimply(guide, mask, from.x + right, from.y + down, width, height, isCircle);
}
void clearHole(Guide& guide, String mask) {
  if (ScreenBlock* found = guide.masks().find(mask)) found->clearHole();
}

void addTarget(Guide& guide, String mask, const Event& event, Optional<int, -1> status) {
  if (ScreenBlock* found = guide.masks().find(mask)) found->addTarget(event.name, status);
}
void clearTarget(Guide& guide, String mask) {
  // This doesn't switch a mask with a task off: without targets, `textLinkListener` accepts every
  // event, with status -1.
  if (ScreenBlock* found = guide.masks().find(mask)) found->clearTarget();
}

// --- the guide itself ---

void over(Guide& guide, Optional<bool>) { guide.over(); }
// The function is empty because the table does the work: its trait `Waits` is what stops the guide
// here.
void addPause(Guide&) {}
// Calls `act` once the board is at rest, or after this time.
void whenAtRest(Guide& guide, int timeoutMs, const std::function<void()>& act) {
  constexpr int kCheckMs = 100;
  const Battle* battle = Battle::current();
  // Without a battle, or with a board that isn't running, there is no chain whose end could be
  // awaited, so this counts as being at rest.
  const bool isAtRest = !battle || !battle->runs(battle::Board) || battle->board->clickEnable();
  // The timeout isn't an error. `act` is called then too, so the caller can't wait forever on a
  // board that never rests.
  if (isAtRest || timeoutMs <= 0) return act();
  // Each check takes 100 ms off the timeout, so 15,000 ms allow about 150 checks. `act` is
  // captured as a copy, because the reference may not outlive this call.
  guide.later(kCheckMs, [&guide, timeoutMs, act] { whenAtRest(guide, timeoutMs - kCheckMs, act); });
}
// Continues after this time, or once a longer chain of matches has ended. Ignores touches until then. If the player has
// to resume the battle first, the next step waits for that.
void wait(Guide& guide, double milliseconds) {
  constexpr int kLongestChainMs = 15'000;
  guide.waitFor([&](const std::function<void()>& done) {
    // Input is taken when the step starts, and released right before `done`, so this hold is gone
    // when the next step is played.
    auto goOn = [done, input = forms::InputHold::take()] {
      input.release();
      done();
    };
    // First the fixed time passes, and only then is the board checked. With 2000 ms, the step
    // takes between 2 s and about 17 s. Pauses come on top, since `later` doesn't count them.
    guide.later(milliseconds, [&guide, goOn] { whenAtRest(guide, kLongestChainMs, goOn); });
  });
}
void toTrace(Guide&, String words) { base::log("guide: {}", words); }

// Sets `subGuideStatus`, unless `subStatus` is negative, and ends this guide. The guide continues in two cases: if
// `status` is negative and `subStatus` isn't, or if `status` is the final one, `GUIDE_END_STATUS`.
void setGuideStatus(Guide& guide, int status, int subStatus, Optional<bool>) {
  // Examples for `status` and `subStatus`: (-1, 3) stores 3 and continues, (5, 2) stores 2 and
  // ends, (5, -1) only ends, and (65535, 0) stores 0 and continues. With (-1, -1), nothing is
  // stored and the guide ends.
  if (subStatus >= 0) Guide::subGuideStatus = subStatus;
  bool onlySets = status < 0 && subStatus >= 0;
  if (!onlySets && status < Guide::GUIDE_END_STATUS) guide.over();
}
// Only clears the number, and doesn't end the guide. Scripts can also call it as
// `resetGuideStatus`.
void endGuideStatus(Guide&) { Guide::subGuideStatus = 0; }

void openFormHelp(Guide&, int page, Delay) { scenes::services().lessonHelp(page); }
void closeFormHelp(Guide&, Delay) { scenes::services().lessonHelp(-1); }
void closeShopConfirmForm(Guide&) { common::FormConfirmShop::removeForm(); }

// --- what the player can use ---

void setStageMouse(Guide& guide, bool enabled, Delay) { guide.holdInput(!enabled); }
void pauseUIBattle(Guide& guide, bool paused, Delay) {
  for (const char* name : {"UIBattleMain", "UIBattleSystem"}) guide.enable(name, !paused);
}
// This also applies to a nurse who comes later, since it disables the layer in which she appears.
void setAddBloodMouseEnable(Guide& guide, bool enabled, Delay) { guide.enable("AddBloodMovie", enabled); }

// Enables or disables the box with this number, or all boxes if the number is negative.
void enable(Guide& guide, int number, bool enabled, std::initializer_list<const char*> boxes) {
  // The number is a position in `boxes`, starting at 0: 1 changes only the second box. A number
  // beyond the list changes nothing.
  int index = 0;
  for (const char* name : boxes) {
    if (number < 0 || number == index) guide.enable(name, enabled);
    ++index;
  }
}
void setMagicBoxesEnable(Guide& guide, int number, bool enabled, Delay) {
  enable(guide, number, enabled, {"IconMagic_0", "IconMagic_1", "IconMagic_2"});
}
void setItemBoxesEnable(Guide& guide, int number, bool enabled, Delay) {
  constexpr int kBottle = 65535;
  // Numbers below 65535 are for these three boxes, those from 65535 on for `Action_00`, and
  // negative ones for all four. So 1 changes `Action_01`, and 3 changes nothing.
  if (number < kBottle) enable(guide, number, enabled, {"IconItem_0", "Action_01", "IconItem_2"});
  if (number < 0 || number >= kBottle) guide.enable("Action_00", enabled);
}

// Gives the player five badges of each color, once in each difficulty.
void addCellItemGuide(Guide&, Delay) {
  constexpr int kFirst = 3, kLast = 8, kCount = 5;
  // The flag is checked first, so playing the lesson again gives nothing more. The loop covers the
  // items 3 to 8, which makes 30 badges in all.
  if (profile::Progress::hasFlag("itemGuide")) return;
  for (int item = kFirst; item <= kLast; ++item) profile::Items::addItem(item, kCount);
  profile::Progress::setFlag("itemGuide");
}

// --- the battle ---

void setPaused(Battle& battle, unsigned parts, bool held) {
  // The reason marks the pause as one of the guide. Resuming has to name the same parts, because
  // parts that it doesn't name aren't resumed.
  if (held) {
    battle.pause(PauseReason::Guide, parts);
  } else {
    battle.resume(PauseReason::Guide, parts);
  }
}
void pauseBattle(Battle& battle, bool paused, Delay) { setPaused(battle, battle::Whole, paused); }
void pauseGemMap(Battle& battle, bool paused, Delay, Optional<bool, true> withRest) {
  // A script should use the same `withRest` to pause and to resume. If it pauses with it and
  // resumes without it, `battle::Rest` isn't resumed.
  setPaused(battle, withRest ? battle::Board | battle::Rest : battle::Board, paused);
}
void pauseLanxManager(Battle& battle, bool paused, Delay) { setPaused(battle, battle::Lane, paused); }

void doSuperManTimeStop(Battle& battle, bool stops) { battle.powers.superTime.isSuperManTimeStop = stops; }
void resetSuperManTime(Battle& battle) { battle.powers.superTime.resetSuperManTime(); }
void refundMagic(Battle& battle) {
  using battle::Powers;
  for (Powers::Power magic : {Powers::Freezer, Powers::Catalyzer, Powers::Antibiotic}) battle.powers.refund(magic);
}
void setFreeItemUses(Battle& battle, int count) { battle.powers.freeItemUses = count; }

// The unit has been announced by the script, so it arrives even if the guide has ended by then.
void AddBattleModel(
    Battle& battle, bool isEnemy, int type, int, int column, Optional<bool> isSummon, Optional<int> appearType,
    Optional<int, -1> deadNotifyType, Optional<int, -1> specialFlag, Optional<int> milliseconds) {
  lane::Arrival arrival{
      .appearType = appearType,
      .deadNotifyType = deadNotifyType,
      .specialFlag = specialFlag,
      .column = column,
      .isSummon = isSummon};
  auto arrive = [battle = base::Weak<Battle>(&battle), isEnemy, type, arrival] {
    // By the time a delayed unit arrives, its battle may be gone, or another one may be running.
    // The unit must not appear in that one.
    if (!battle || battle.get() != Battle::current()) return;
    if (isEnemy) {
      battle->lane->summonEnemySoldier(type, arrival);
    } else {
      battle->lane->summonSelfSoldier(type, arrival);
    }
  };
  // With a time of 0, the unit arrives within this step. A delay is bound to the program, because
  // `later` would drop the call when the guide ends.
  if (milliseconds > 0) {
    core::Util::callFunctionDelay(base::Scope::program(), milliseconds, arrive);
  } else {
    arrive();
  }
}

// --- the board ---

void setAllGemLimitType(Battle& battle, int limit) { battle.board->setAllGemMoveLimit(MoveLimit(limit)); }
// Scripts write the limit as a number, which is cast without a change. If the values of
// `MoveLimit` are renumbered, existing scripts change their meaning.
void setUnitGemLimitType(Battle& battle, int row, int column, int limit) {
  battle.board->setUnitGemMoveLimit({row, column}, MoveLimit(limit));
}
void appointCreateGem(Battle& battle, int row, int column, int type, int subType) {
  // The order changes here: scripts give the cell first, while the board takes it last.
  battle.board->addCreateAppointGem(type, subType, {row, column});
}
void closeAppointCreateGem(Battle& battle) { battle.board->clearCreateAppointGem(); }
// Puts a star on the cell, unless there is one on the board.
void addStar(Battle& battle, int row, int column) {
  // `stars` can be null, and then the step does nothing.
  if (battle.stars) battle.stars->placeStarOn({row, column});
}
// Unlike its neighbors, this takes a point with fractions, and not a row and a column.
void addSun(Battle& battle, double x, double y) { battle.board->suns.hangSun({x, y}); }
void pushGemInfoToSpecifiedInfo(Battle& battle, int row, int column, int special, int subType) {
  // 1 makes an L type and 2 a colorful one. Any other number, including 0, makes a stripe.
  GemMapData::Change change = GemMapData::ToStripe;
  if (special == 1) change = GemMapData::ToLType;
  if (special == 2) change = GemMapData::ToColorful;
  battle.board->pushGemInfoToSpecifiedInfo({row, column}, change, subType);
}
void clearGemSpecifiedInfo(Battle& battle) { battle.board->clearGemSpecifiedInfo(); }

// --- hazards, which all have the same parameters for their consequences ---

// The enemies that may come if the player fails. If they are null, `ListNumber` chooses one of the lists in
// `hazards::defaultFailureEnemies`; -1 means none.
using Enemies = const std::optional<hazards::Enemies>&;
using ListNumber = Optional<int, -1>;

// Enemies from the script take precedence over the list. `value_or` evaluates its argument in both
// cases, so `defaultFailureEnemies` is called even if its result isn't needed, usually with -1.
hazards::Outcome outcome(int damage, Enemies enemies, int recover, int list) {
  return {damage, enemies.value_or(hazards::defaultFailureEnemies(list)), recover};
}
// This function and those below pack damage, enemies and recovery into an `Outcome`, and pass the
// rest on. Their parameters stand in the order in which scripts write the arguments, so reordering
// them would break scripts.
void needCancelGemByType(
    Battle& battle, int color, int time, int count, int damage, Enemies enemies, int recover, ListNumber list, Delay) {
  battle.hazards->wishes.needCancelGemByType(color, time, count, outcome(damage, enemies, recover, list));
}
void forbiddenCancelGemByType(
    Battle& battle, int color, int time, int count, int damage, Enemies enemies, int recover, ListNumber list, Delay) {
  battle.hazards->wishes.forbiddenCancelGemByType(color, time, count, outcome(damage, enemies, recover, list));
}
void needCancelMode(
    Battle& battle, String shape, int time, int damage, Enemies enemies, int recover, ListNumber list, Delay) {
  battle.hazards->wishes.needCancelMode(shape, time, outcome(damage, enemies, recover, list));
}
void addInfluenza(
    Battle& battle, int row, int column, int rounds, int damage, Enemies enemies, int recover, ListNumber list, Delay) {
  battle.hazards->afflictions.addInfluenzaDirectly({row, column}, rounds, outcome(damage, enemies, recover, list));
}
void addMirages(
    Battle& battle, int row, int column, int rounds, int damage, Enemies enemies, int recover, ListNumber list, Delay) {
  battle.hazards->afflictions.makeMiragesDirectly({row, column}, rounds, outcome(damage, enemies, recover, list));
}
void addBackBoard(
    Battle& battle, int row, int column, int type, int hp, int rounds, int damage, Enemies enemies, int recover, Unused,
    ListNumber list, Delay, Optional<bool>) {
  battle.hazards->backBoards.makeBackBoardDirectly(
      {row, column}, type, hp, rounds, outcome(damage, enemies, recover, list));
}

// --- the table ---

enum Trait { None, Waits, WhenSkipped };  // explained at `QueuedStep`

// A row of the table. The constructor is a template, so that functions with different parameters
// fit into one array: `makeStep` gets the function with its exact type, and `queue` hides this
// type behind a common signature.
struct Step {
  template <class Function>
  Step(const char* name, Function* function, Trait trait = None)
      : name(name), trait(trait), queue([function](const auto& arguments) { return makeStep(function, arguments); }) {}

  const char* name;
  Trait trait;
  std::function<QueuedStep(const std::vector<base::Value>& arguments)> queue;
};

// Names are compared exactly, so they must stay as scripts write them, even where the function is
// spelled differently, as with `setGudieUseItemFreeCount`. Several names can share one function,
// such as `addMask` and `addMaskSimply`.
const Step kSteps[] = {
    {"setTalkMan", setTalkMan, Waits},
    {"setTalkContent", setTalkContent, Waits},
    {"removeTalkMan", removeTalkMan},
    {"focusTalkMan", focusTalkMan},
    {"show", show},
    {"hide", hide},
    {"hideUI", hideUI},

    {"addMovie", addMovie},
    {"addSpineMovie", addSpineMovie},
    {"addHintMovie", addHintMovie},
    {"addHintMovie2", addHintMovie2},
    {"moveMovie", moveMovie},
    {"removeMovie", removeMovie},
    {"removeHintMovie", removeMovie},
    {"removeSpineMovie", removeMovie},
    {"screenShake", screenShake},
    {"screenFlicker", screenFlicker},

    {"addMask", addMask},
    {"addMaskSimply", addMask},
    {"removeMask", removeMask},
    {"addHole", addHole},
    {"addHoleSimply", addHoleSimply},
    {"addHole2", addHole2},
    {"addHoleSimply2", addHoleSimply2},
    {"clearHole", clearHole},
    {"addTarget", addTarget},
    {"clearTarget", clearTarget},

    {"over", over},
    {"addPause", addPause, Waits},
    {"wait", wait},
    {"toTrace", toTrace},
    {"setGuideStatus", setGuideStatus, WhenSkipped},
    {"resetGuideStatus", endGuideStatus, WhenSkipped},
    {"endGuideStatus", endGuideStatus, WhenSkipped},
    {"openFormHelp", openFormHelp},
    {"closeFormHelp", closeFormHelp},
    {"closeShopConfrimForm", closeShopConfirmForm},

    {"setStageMouse", setStageMouse},
    {"pauseUIBattle", pauseUIBattle},
    {"setAddBloodMouseEnable", setAddBloodMouseEnable},
    {"setMagicBoxesEnable", setMagicBoxesEnable},
    {"setItemBoxesEnable", setItemBoxesEnable},
    {"addCellItemGuide", addCellItemGuide, WhenSkipped},

    {"pauseBattle", pauseBattle},
    {"pauseGemMap", pauseGemMap},
    {"pauseLanxManager", pauseLanxManager},
    {"doSuperManTimeStop", doSuperManTimeStop},
    {"resetSuperManTime", resetSuperManTime},
    {"refundMagic", refundMagic, WhenSkipped},
    {"setGudieUseItemFreeCount", setFreeItemUses},
    {"AddBattleModel", AddBattleModel, WhenSkipped},

    {"setAllGemLimtType", setAllGemLimitType},
    {"setUnitGemLmitType", setUnitGemLimitType},
    {"appointCreateGem", appointCreateGem},
    {"closeAppointCreateGem", closeAppointCreateGem},
    {"pushGemInfoToSpecifiedInfo", pushGemInfoToSpecifiedInfo},
    {"clearGemSpecifiedInfo", clearGemSpecifiedInfo, WhenSkipped},
    {"addStar", addStar},
    {"addSun", addSun},

    {"needCanelGemByType", needCancelGemByType},
    {"forbiddenCancelGemByType", forbiddenCancelGemByType},
    {"needCancelMode", needCancelMode},
    {"addInfluenza", addInfluenza},
    {"addMirages", addMirages},
    {"addBackBoard", addBackBoard},
};

// Scripts may contain these calls, but they do nothing. The first two would move the dialog, but its box is as wide as
// the stage and at its lower edge, so it would leave the screen.
constexpr std::string_view kWithoutEffect[] = {"toLocation",      "resetLocation",       "addMovie2", "addFilter",
                                               "removeFilter",    "playPveCartoon",      "openForm",  "closeForm",
                                               "loadGuideScript", "loadGuideScriptByURL"};

}  // namespace

// Returns either the whole queue or an empty one: the first wrong call ends the loop and is
// described in `error`. On success, `error` isn't touched, so the caller has to pass it in empty.
Queue queueSteps(const std::vector<Call>& calls, std::string& error) {
  Queue queue;
  for (const Call& call : calls) {
    // Checked before the table, so these calls are skipped whatever their arguments are.
    if (std::ranges::count(kWithoutEffect, call.name)) continue;
    auto step = std::ranges::find(kSteps, call.name, &Step::name);
    try {
      if (step == std::end(kSteps)) throw std::runtime_error("unknown function");
      QueuedStep queued = step->queue(call.arguments);
      // `makeStep` may have set `waits` already, so the trait is added to it and doesn't overwrite
      // it. `whenSkipped` is taken from the table alone.
      queued.waits |= step->trait == Waits;
      queued.whenSkipped = step->trait == WhenSkipped;
      queue.push_back(std::move(queued));
    } catch (const std::exception& wrong) {
      error = fmt::format("line {}: {}: {}", call.line, call.name, wrong.what());
      return {};
    }
  }
  return queue;
}

}  // namespace guide
