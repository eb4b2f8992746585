/*
 * Describes a versus battle against a robot to the battle screen: which faces to show, how to
 * prepare and begin the battle, and what follows its end. The function between fills in the faces
 * and the clean-up, and robotLook adds the remaining callbacks. The room manager is a shared
 * instance whose room info has to be set before robotLook is called, since the faces are read
 * right then.
 */
#include "game/versus/VersusLook.h"

#include "engine/core/Util.h"
#include "engine/forms/Input.h"
#include "engine/media/SoundManager.h"
#include "game/battle/GemScene.h"
#include "game/common/BattleSpecialUtil.h"
#include "game/versus/PVPBattleResultEffect.h"
#include "game/versus/PVPRobotManager.h"
#include "game/versus/PVPRoomConnectionManager.h"

namespace versus {

using battleview::BattleLook, battleview::Face, battleview::GemScene;
using core::Util::callFunctionDelay;
using Rooms = PVPRoomConnectionManager;
using Word = PVPBattleResultEffect;

static std::vector<Face> faces(const base::Value& roomInfo) {
  auto face = [&](bool isSelf) {
    auto one = contestant(roomInfo, isSelf);
    return one ? Face{one->nickName, one->baseShow, one->characterShow} : Face();
  };
  // Opponent first, then the player; a missing contestant leaves a default Face, so that the
  // positions don't shift.
  return {face(false), face(true)};
}

static void go(GemScene& scene) {
  Word::show(Word::Go, Word::Burst);
  scene.battle().resume(battle::Hold::Start);
}

// A flash, the music, the word, and back to the lobby.
static void showVerdict(const base::Life& life, Verdict verdict) {
  constexpr double kMusic = 1500, kReads = 2000;  // ms
  // The verdict's value is the index, so the words have to stay in the order Won, Lost, Drawn.
  constexpr Word::Word kWords[] = {Word::Win, Word::Lose, Word::Draw};
  auto hold = forms::InputHold::take();
  auto leave = [hold] {
    Word::hide([hold] {
      Rooms::goBackToFormPVPAcrion(1);
      hold.release();  // the curtain holds
    });
  };
  // The wait of 2000 ms starts only when show calls back, so the time for reading isn't shortened
  // by the word's entrance.
  auto word = [=] { Word::show(kWords[int(verdict)], Word::DropIn, [=] { callFunctionDelay(life, kReads, leave); }); };
  common::BattleSpecialUtil::playColorMaskOnScene(life, 0xFFFFFF, 0.5, [=] {
    media::SoundManager::getInstance().playBattleResultBGM(verdict == Verdict::Won);
    callFunctionDelay(life, kMusic, word);
  });
}

static Verdict verdictOf(battle::Result result) {
  if (result == battle::Result::Won) return Verdict::Won;
  return result == battle::Result::Lost ? Verdict::Lost : Verdict::Drawn;
}

// Whoever goes before the verdict gets his heart back.
static BattleLook between(const base::Value& roomInfo) {
  auto ended = [rooms = base::Ref<Rooms>(&Rooms::getInstance())](GemScene&) {
    rooms->returnEnergy();
    rooms->leaveVersusRoom();
    // The manager outlives this battle, so the role of host is cleared here rather than carried
    // along.
    rooms->isHost = false;
  };
  return {.ended = ended, .pauses = false, .faces = faces(roomInfo)};
}

BattleLook robotLook() {
  BattleLook look = between(Rooms::getInstance().battleResultRoomInfo);
  look.prepare = [](const base::Life& life, const scenes::Battle& wish, BattleLook::Prepared prepared) {
    battle::Battle::prepare(life, wish.stage, wish.level, arena::Mode::Robot, std::move(prepared));
  };
  look.begin = go;
  look.over = [](GemScene& scene, battle::Result result) {
    // The robot manager learns the result before the verdict is shown, and so before the lobby
    // opens again.
    PVPRobotManager::getInstance().setResult(verdictOf(result));
    showVerdict(scene.life(), verdictOf(result));
  };
  return look;
}

}  // namespace versus
