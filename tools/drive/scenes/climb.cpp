// Commands that continue the campaign from any screen:
//
//   climb 3          plays this many battles: each for a few seconds, then it counts as won
//   climb 8 losses   loses every second battle
//   climb 3 own      uses only the player's own hearts and diamonds, and ends early if they don't suffice
//   climb 3 honest   like "own", but plays each battle to its end, like a real player
//   lose             lets the flower wilt, which loses the current battle
#include "base/Log.h"
#include "drive/ScriptRunner.h"
#include "drive/Setup.h"
#include "game/guide/GuideManager.h"
#include "platform/display/DisplayObject.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Progress.h"
#include "sim/Numbers.h"

namespace {

using drive::findShown, ::guide::GuideManager, profile::Player, profile::Progress;

constexpr const char* kFight = "fight 3 won";

// The name of an object, and the command to run if it is visible. The first row with a visible object counts.
constexpr std::pair<const char*, const char*> kReactions[] = {
    {"btnYes", "tap name:btnYes"},
    {"btnSkip", "tap name:btnSkip"},
    {"FormChoiceDifficut", "tap name:btnConfirm"},
    {"FormAchievementNotice", "tap name:BtnClose"},
    {"FormStageOpenLimit", "tap name:box2"},
    {"formVsOpen", "tap name:btnClose"},
    {"FormVSNew", "tap name:BtnReturn"},
    {"techUpgradeRes", "wait 500"},
    {"FormRebornGuide", "tap name:btnCancelBack"},
    {"loseExit", "tap name:loseExit"},
    {"formBattleInfo", "tap name:play"},
    {"newGame", "tap name:newGame"},
};

std::string nextScript() {
  for (auto [form, script] : kReactions)
    if (findShown(form)) return script;
  auto [stage, level] = Progress::getNewestStageIndex(Progress::levelInfos());
  for (const std::string& card : {fmt::format("stage-{}", stage), fmt::format("level-{}", level)})
    if (auto* shown = findShown(card); shown && shown->touchable()) return "tap name:" + card;
  for (const char* hand : {"hand", "pointer"})
    if (auto* shown = findShown(hand)) {
      base::Point tip = shown->toStage({0, 0});
      return fmt::format("tap {} {}", tip.x, tip.y);
    }
  if (findShown("next")) return "tap name:next";
  if (findShown("GemScene")) {
    if (battle::Battle::current()->judge->result() == battle::Result::None) return kFight;
    return findShown("GuideManager") ? "tap 480 600" : "wait 300";
  }
  return "wait 300";
}

// Turns a tap on a name into an immediate tap at its position, or into a short pause if the object can't be tapped yet.
// `tap name:x` would wait for the object, which may just be disappearing.
std::string withoutWaiting(const std::string& script) {
  constexpr std::string_view kTap = "tap name:";
  if (!script.starts_with(kTap)) return script;
  std::string name = script.substr(kTap.size());
  if (!drive::canTap(name)) return "wait 300";
  base::Rect box = findShown(name)->stageBounds();
  return fmt::format("tap {} {}", box.x + box.width / 2, box.y + box.height / 2);
}

bool isStopped(drive::ScriptRunner& runner) {
  // Every level has been won.
  if (Progress::getNewestStageIndex(Progress::levelInfos()).first == Progress::kPlayableStages) return true;
  if (profile::EnergyManager::getInstance().getEnergyPoints() == 0) return !findShown("GemScene");
  if (!findShown("FormStageOpenLimit")) return false;
  runner.run("tap name:btnUnLockBack\nwait 900");
  return findShown("FormStageOpenLimit");
}

bool lose(drive::ScriptRunner& runner) {
  bool fought = runner.run("fight 3 on");
  battle::Battle::current()->judge->playerLoss();
  return fought;
}

bool climb(drive::ScriptRunner& runner, const std::vector<std::string>& words) {
  constexpr int kMaxSteps = 60;  // gives up after this many steps without a battle
  int battles = sim::numberIn<int>(words.at(0)), price = Progress::limitOf(1).diamonds;
  bool loses = words.back() == "losses", playsToEnd = words.back() == "honest",
       usesOwnMoney = playsToEnd || words.back() == "own";
  for (int steps = 0; battles > 0; ++steps) {
    if (usesOwnMoney && isStopped(runner)) return true;
    // Gives the player diamonds to unlock a stage, or to buy hearts.
    if (!usesOwnMoney && Player::diamond() < price) Player::setDiamond(price);
    std::string script = withoutWaiting(usesOwnMoney && findShown("btnNo") ? "tap name:btnNo" : nextScript());
    bool lost = script == kFight && loses && battles % 2;
    if (steps > kMaxSteps ||
        !(lost ? lose(runner) : runner.run(playsToEnd && script == kFight ? "fight 900" : script))) {
      base::log("the campaign is stuck after the command: {}", script);
      runner.run("shot stuck.png");
      return false;
    }
    if (script == kFight) {
      steps = 0;
      --battles;
    }
    runner.wait(700);
  }
  return true;
}

drive::Command climbCommand("climb", climb);
drive::Command loseCommand("lose", [](drive::ScriptRunner&, const std::vector<std::string>&) {
  auto* battle = battle::Battle::current();
  if (battle) battle->lane->baseOf(arena::Side::Right)->takeDamageDirectly(1'000'000);
  return bool(battle);
});

}  // namespace
