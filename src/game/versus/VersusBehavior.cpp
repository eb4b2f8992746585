/*
 * Builds the callbacks through which versus battles plug into the battle scene, one set for a
 * robot opponent and one for a player on another device. Both start from commonBehavior, which
 * supplies the bases and the clean-up, and then add three steps: prepare gets the battle and
 * connects the opponent to it, begin lifts the Start pause, and over turns the result into a
 * verdict that leads back to the lobby. The room data comes from the shared
 * PVPRoomConnectionManager, so it has to be there before a behavior is built; versusBehavior also
 * needs its client.
 */
#include "game/versus/VersusBehavior.h"

#include "engine/config/Config.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/Util.h"
#include "engine/forms/Input.h"
#include "engine/input/KeyboardManager.h"
#include "engine/media/SoundManager.h"
#include "game/battle/GemScene.h"
#include "game/effects/BattleSpecialUtil.h"
#include "game/versus/PVPBattleResultEffect.h"
#include "game/versus/PVPRobotManager.h"
#include "game/versus/PVPRoomConnectionManager.h"
#include "rules/profile/Codes.h"
#include "rules/profile/Versus.h"
#include "rules/versus/Match.h"
#include "rules/versus/PVPRobotAIManager.h"

namespace versus {

using battle::BattleBehavior, battle::BaseStyle, battle::GemScene;
using core::Util::callFunctionDelay;
using profile::Versus;
using Rooms = PVPRoomConnectionManager;
using Banner = PVPBattleResultEffect;

// The opponent's style comes first, the player's own second. A contestant who isn't found gets a
// default BaseStyle, so the list has two entries in any case.
static std::vector<BaseStyle> baseStyles(const base::Value& roomInfo) {
  auto styleOf = [&](bool isSelf) {
    auto one = findContestant(roomInfo, isSelf);
    return one ? BaseStyle{one->nickName, one->baseShow, one->characterShow} : BaseStyle();
  };
  return {styleOf(false), styleOf(true)};
}

// Shows the opponent's powerful magic with the same effects as the player's own.
static void showMagic(const base::Life& life, int magic) {
  using effects::BattleSpecialUtil, profile::MagicConst;
  constexpr int kLevels = 10;
  constexpr base::Point kBoard{353, 371};
  // A family spans its base id and the kLevels ids after it, both ends included: a base of 100
  // would match 100 to 110.
  auto isMagic = [magic](int family) { return magic >= family && magic <= family + kLevels; };
  if (isMagic(MagicConst::MAGIC_ID_GERMS_FREEZER))
    BattleSpecialUtil::doClockView(life, {});
  else if (isMagic(MagicConst::MAGIC_ID_COLORFUL_EXCHANGE_TIME_FREEZE))
    BattleSpecialUtil::doSpecialGemMagicView(life, resources::Clock, kBoard);
  else if (isMagic(MagicConst::MAGIC_ID_STRIPE_EXCHANGE_BUFF) || magic == MagicConst::MAGIC_ID_PVP_CELL_TRUMPET)
    BattleSpecialUtil::doSpecialGemMagicView(life, resources::Buff, kBoard);
}

static void startBattle(GemScene& scene) {
  core::GlobalEventManager::add(
      &scene, lane::NTF_MAGIC_USED, {scene.life(), [life = scene.life()](int magic) { showMagic(life, magic); }});
  Rooms::getInstance().matching.startBattle();
  // No callback is passed, so the battle resumes below without waiting for the banner to finish.
  Banner::show(Banner::Go, Banner::Burst);
  scene.battle().resume(battle::PauseReason::Start);
}

// Shows a flash and the result's banner with its music, and then returns to the lobby.
static void showVerdict(const base::Life& life, Verdict verdict) {
  constexpr double kMusicTime = 1500, kReadingTime = 2000;  // ms
  // Indexed by the value of the verdict, so this order has to match the enum: Won, Lost, Drawn.
  constexpr Banner::Banner kBanners[] = {Banner::Win, Banner::Lose, Banner::Draw};
  // The lambdas below pass this hold along, so that input stays blocked until the return to the
  // lobby has been requested.
  auto hold = forms::InputHold::take();
  auto leave = [hold] {
    Banner::hide([hold] {
      Rooms::goBackToFormPVP(1);
      hold.release();  // the curtain blocks input from here on
    });
  };
  auto showBanner = [=] {
    Banner::show(kBanners[int(verdict)], Banner::DropIn, [=] { callFunctionDelay(life, kReadingTime, leave); });
  };
  // Starts the chain that the lambdas above form: flash, music, 1500 ms, banner, 2000 ms, leave.
  // The music thus starts at least 3500 ms before the banner is told to hide. A draw gets the same
  // music as a defeat.
  effects::BattleSpecialUtil::playColorMaskOnScene(life, 0xFFFFFF, 0.5, [=] {
    media::SoundManager::getInstance().playBattleResultBGM(verdict == Verdict::Won);
    callFunctionDelay(life, kMusicTime, showBanner);
  });
}

static Verdict verdictOf(battle::Result result) {
  if (result == battle::Result::Won) return Verdict::Won;
  return result == battle::Result::Lost ? Verdict::Lost : Verdict::Drawn;
}

// The behavior that both kinds of versus battles share.
static BattleBehavior commonBehavior(const base::Value& roomInfo) {
  auto ended = [rooms = base::Ref<Rooms>(&Rooms::getInstance())](GemScene&) {
    rooms->matching.cancel();
    rooms->leaveVersusRoom();
  };
  return {.ended = ended, .pauses = false, .baseStyles = baseStyles(roomInfo)};
}

// For testers: this key makes the robot immediately cast the freezer and send a super soldier.
static void bindTestKey(const base::Life& life, const base::Ref<PVPRobotAIManager>& robot) {
  constexpr int kKey = 'W';
  // The weak reference keeps the key binding from prolonging the robot's life. IS_DEBUGGING is
  // read at each press, not when the key is bound.
  auto pressed = [robot = base::Weak<PVPRobotAIManager>(robot)] {
    if (config::Config::IS_DEBUGGING && robot) robot->tryOut();
  };
  input::KeyboardManager::regFuncSoft(robot.get(), kKey, {life, pressed});
}

BattleBehavior robotBehavior() {
  BattleBehavior behavior = commonBehavior(Rooms::getInstance().battleResultRoomInfo);
  behavior.prepare = [](const base::Life& life, const scenes::Battle& request, BattleBehavior::Callback prepared) {
    auto handleBattle = [=](const base::Ref<battle::Battle>& battle) {
      int level = PVPRobotAIManager::difficultyLevel(
          Versus::getPVPBattleCountTotal(), Versus::getPVPWinningStreakCurrent(), Versus::getPVPLosingStreakCurrent());
      // Without a battle there is nothing to attach a robot to, but prepared is still called, so
      // the caller gets an answer either way.
      if (battle) bindTestKey(life, PVPRobotAIManager::attach(*battle, level));
      prepared(battle);
    };
    battle::Battle::prepare(life, request.stage, request.level, arena::Mode::Robot, handleBattle);
  };
  behavior.begin = startBattle;
  behavior.over = [](GemScene& scene, battle::Result result) {
    PVPRobotManager::getInstance().setResult(verdictOf(result));
    showVerdict(scene.life(), verdictOf(result));
  };
  return behavior;
}

// Runs when the curtain opens, which is at the same time for both players. If a connection was lost before that, the
// player gets a message instead of the battle.
static void beginTogether(GemScene& scene) {
  auto pause = [&scene] { scene.battle().pause(battle::PauseReason::Menu); };
  auto back = [] { Rooms::goBackToFormPVP(-1); };
  auto checkOpponent = [pause, back] { return Rooms::getInstance().remindPlayerWhenOpponentDisconnected(pause, back); };
  // If the check reports a lost connection, startBattle is skipped, so the Start pause isn't
  // lifted behind the message. Otherwise the same check runs again whenever one of the two events
  // below arrives.
  if (checkOpponent()) return;
  core::GlobalEventManager::add(&scene, Rooms::NOTIFY_USER_LEFT, {scene.life(), checkOpponent});
  core::GlobalEventManager::add(&scene, Rooms::NOTIFY_SERVER_DISCONNECTED, {scene.life(), checkOpponent});
  startBattle(scene);
}

BattleBehavior versusBehavior() {
  Rooms& rooms = Rooms::getInstance();
  BattleBehavior behavior = commonBehavior(rooms.client->roomInfo);
  auto send = [client = rooms.client](const std::string& type, const base::Value& values) {
    client->send(type, values);
  };
  auto own = findContestant(rooms.client->roomInfo, true);
  // One match is shared by the listeners, the hooks and handleBattle. If the player's own
  // contestant isn't found, it is told that this side isn't the host.
  auto match = base::make<Match>(own && own->isHost, send);
  behavior.prepare = [match, client = rooms.client](
                         const base::Life& life, const scenes::Battle& request,
                         const BattleBehavior::Callback& prepared) {
    // Listening starts before the battle is requested, so messages that arrive before handleBattle
    // runs already reach the match.
    for (const char* type : Match::kHandledTypes)
      client->addNotifyListener(
          type, {life, [match, type](const base::Value& values) { match->handle(type, values); }});
    auto handleBattle = [=](const base::Ref<battle::Battle>& battle) {
      if (battle) match->begin(*battle);
      prepared(battle);
    };
    battle::Battle::prepare(life, request.stage, request.level, arena::Mode::Online, handleBattle, match->hooks());
  };
  behavior.begin = beginTogether;
  behavior.over = [](GemScene& scene, battle::Result result) { showVerdict(scene.life(), verdictOf(result)); };
  return behavior;
}

}  // namespace versus
