// The command "scripts" plays guide scripts in their levels, and follows all their instructions:
//
//   scripts 7 900005    plays all guide scripts of the levels to which these two belong; "scripts all" plays those of
//                       all levels
//   scripts 7 pause     interrupts the lesson before each step with the pause button. "key" uses the back key instead,
//                       and "minimize" puts the game into the background
//   scripts 7 leave     leaves the battle before the first step and enters it again; then before the second step, and
//                       so on. "logout" goes to the title screen instead
//   scripts all check   checks each step, as `drive --check-guides` does. Are holes of the mask covered or misplaced?
//                       Do swaps have the announced result? Is there too much text before the first move?
//
// Launch parameters: "pictures=1" saves a screenshot of each step; "steps=2" ends after this many steps.
#include <filesystem>
#include <optional>
#include <set>
#include <sstream>

#include "base/Log.h"
#include "drive/Lessons.h"
#include "drive/ScriptRunner.h"
#include "drive/Setup.h"
#include "engine/core/GuideEvents.h"
#include "game/guide/GuideManager.h"
#include "game/guide/ScreenBlock.h"
#include "game/scenes/Scenes.h"
#include "platform/display/DisplayObject.h"
#include "platform/time/Clock.h"
#include "rules/profile/Player.h"

namespace {

using board::GemCoord, drive::findShown, ::guide::GuideManager, ::guide::ScreenBlock;

constexpr int kNurseScript = GuideManager::GUIDE_ADD_BLOOD_ACTION_INDEX, kWinScripts = 900000;

std::string coordinates(base::Point position) { return fmt::format("{:.0f} {:.0f}", position.x, position.y); }

// Returns the mask that lets the player use only the things in its holes, or null if the step has no such mask.
ScreenBlock* activeMask() {
  auto* mask = dynamic_cast<ScreenBlock*>(findShown("screenBlock"));
  return mask && !mask->maskOnly() ? mask : nullptr;
}

// If the step asks for a swap, returns it. It is the only swap that the lesson allows.
std::optional<board::Move> requiredSwap() {
  const ScreenBlock* mask = activeMask();
  if (!mask || !mask->hasTarget(core::GuideEvent::SYNC_GUIDE_GEM_MOVED)) return std::nullopt;
  const auto swaps = battle::Battle::current()->board->swaps();
  if (swaps.empty()) return std::nullopt;
  const auto& [from, to] = swaps.front();
  return board::Move{from->cell, to->cell, {}};
}

std::string nextAction() {
  const ScreenBlock* mask = activeMask();
  if (!mask) return "tap 480 560";
  if (auto swap = requiredSwap())
    return "drag " + coordinates(GemCoord::getStandLocFromCoord(swap->anchor)) + " " +
           coordinates(GemCoord::getStandLocFromCoord(swap->partner)) + " 200";
  return "tap " + coordinates(mask->holes()[0]);
}

// Checks the steps of a lesson while they are played, and collects the errors.
struct LessonChecker {
  const int script, level;
  int textCount = 0;      // steps that only wait for a tap
  bool hasActed = false;  // the player has had to do more than read
  std::set<std::string> errors = {};

  void checkStep() {
    if (!activeMask()) {
      ++textCount;
    } else if (!hasActed) {
      hasActed = true;
      if (textCount > 2) reportError("there are more than two texts before the player's first move");
    }
    reportError(drive::coveredHole());
    reportError(drive::misplacedHole(script));
    if (auto swap = requiredSwap()) reportError(drive::wrongSwapResult(script, level, *swap));
  }
  void end() {
    if (textCount > 4) reportError(fmt::format("{} steps only show a text; 4 is the limit", textCount));
  }
  void reportError(const std::string& error) {
    if (error.empty() || !errors.insert(error).second) return;
    base::log("guide_{:04}.txt: {}", script, error);
  }
};

// Commands that interrupt a lesson: `commands` on screens with a pause button, `withoutPauseButton` on all others.
struct Interruption {
  const char *commands, *withoutPauseButton;
  bool leavesLesson = false;  // true: the player leaves, and comes back to the same script
};
const std::map<std::string, Interruption> kInterruptions = {
    {"pause", {"tap name:BtnLevelPause\nwait 500\nexpect no name:GuideManager\ntap name:BtnLevelPause", ""}},
    {"key",
     {"key BACK\nwait 500\nexpect no name:GuideManager\nkey BACK", "key BACK\nwait 500\nexpect name:GuideManager"}},
    {"minimize", {"minimize\nwait 500\nrestore", "minimize\nwait 500\nrestore"}},
    {"leave",
     {"tap name:BtnLevelPause\nwait 500\ntap name:BtnMainMenu\nuntil name:HudMenuMain 9000\nwait 5000", "", true}},
    {"logout", {"logout", "logout", true}},
};

bool logOut(drive::ScriptRunner& runner, const std::vector<std::string>&) {
  int mode = profile::Player::curDifficultyMode();
  scenes::exitGameView();
  bool isTitleShown = runner.run("until name:FormLogin 9000\nwait 1500");
  profile::Player::open(mode);
  return isTitleShown;
}
drive::Command logout("logout", logOut);

// Counts the living objects of each type, without textures and tables, which stay in caches.
std::map<std::string, int> countObjects() {
  std::istringstream lines(base::livingObjects());
  std::map<std::string, int> all;
  std::string kind;
  for (int count; lines >> count && std::getline(lines, kind);)
    if (kind.find("Texture") == kind.npos && kind.find("tables::") == kind.npos) all[kind] = count;
  return all;
}

// Simulates a player who follows the instructions of lessons.
struct Pupil {
  drive::ScriptRunner& runner;
  const Interruption interruption;
  bool checksSteps = false;
  int steps = 0, errorCount = 0;
  std::map<std::string, int> objects = {};  // living objects when the lesson was left for the first time

  bool isStepLimitReached() const { return drive::parameter("steps") && steps >= drive::parameter("steps"); }

  bool enter(int level) {
    auto isShown = std::make_shared<bool>();
    scenes::enterGemSceneAction(
        {.stage = level / 10000, .level = level % 10000 - 1}, {.shown = [isShown] { *isShown = true; }});
    for (int i = 0; i < 200 && !*isShown; ++i) runner.wait(100);
    runner.wait(1000);
    return *isShown;
  }

  // Checks that a lesson that was left has released its objects, and starts it again. A few animations may still run.
  bool restartLesson(int script) {
    constexpr int kMaxAnimations = 9;
    if (!runner.run("expect no name:GuideManager\nexpect input")) return false;
    auto alive = countObjects();
    if (objects.empty()) objects = alive;
    for (const auto& [kind, count] : alive) {
      if (count <= objects[kind] + kMaxAnimations) continue;
      base::log(
          "script {}: there are {} objects of type{}, but after leaving it for the first time there were {}", script,
          count, kind, objects[kind]);
      return false;
    }
    return enter(levelOf(script)) && (isLesson(script) || playUntilScript(script));
  }

  bool follow(int script) {
    constexpr int kMaxSteps = 9, kThinkingMs = 8000;  // some players need that long before they act
    double start = platform::Clock::now();
    int step = 0, lastLeftStep = 0;
    base::Ref<ScreenBlock> task;
    LessonChecker checker{script, levelOf(script)};
    for (; GuideManager::getExistInstance() && step < kMaxSteps; runner.wait(900)) {
      if (isStepLimitReached()) return true;
      // Waits until the effect of the last step was shown, and until the new page accepts taps.
      if (!runner.run("until input\nwait 500")) return false;
      if (task && task == activeMask()) throw std::runtime_error("the lesson ignores what the player has done");
      ++step;
      ++steps;
      if (drive::parameter("pictures")) runner.run(fmt::format("shot {}-{}.png", script, step));
      if (checksSteps) checker.checkStep();
      const char* commands = findShown("BtnLevelPause") ? interruption.commands : interruption.withoutPauseButton;
      bool leavesLesson = interruption.leavesLesson && *commands;
      if (!(leavesLesson && step <= lastLeftStep) && !runner.run(commands)) return false;
      if (leavesLesson && step > lastLeftStep) {
        lastLeftStep = std::exchange(step, 0);
        if (!restartLesson(script)) return false;
        continue;
      }
      runner.wait(kThinkingMs);
      task = activeMask();
      if (!runner.run(nextAction())) return false;
    }
    if (checksSteps) checker.end();
    errorCount += int(checker.errors.size());
    base::log("script {}: {} steps, {:.1f} s", script, step, (platform::Clock::now() - start) / 1000);
    return step && step < kMaxSteps && runner.run("until input\nexpect no log waits for something that can't happen");
  }

  // For scripts that begin during or after a battle: plays the battle to the point where the script begins.
  bool playUntilScript(int script) {
    battle::Battle& battle = *battle::Battle::current();
    if (auto* lesson = GuideManager::getExistInstance()) {  // the level's own lesson
      lesson->skipScript();
      runner.wait(500);
      if (findShown("btnYes") && !runner.run("tap name:btnYes")) return false;
    }
    // The lane is paused while the banner is shown.
    while (!battle.runs(battle::Lane)) runner.wait(100);
    arena::Side own = arena::Side::Right;
    if (script == kNurseScript)
      battle.lane->baseOf(own)->takeDamageDirectly(
          int(battle.playerBaseHp() * 0.6 / battle.difficulty.of(own).baseDamage));
    else
      battle.judge->playerWin();
    return runner.run("until name:GuideManager\nwait 1700");
  }

  static int levelOf(int script) { return script == kNurseScript ? 1 : script % kWinScripts; }
  static bool isLesson(int script) { return levelOf(script) == script; }
};

std::set<int> allScripts() {
  std::set<int> found;
  for (const auto& file : std::filesystem::directory_iterator("content/guide")) {
    std::string name = file.path().stem();
    if (name.starts_with("guide_")) found.insert(std::stoi(name.substr(6)));
  }
  return found;
}

bool playScripts(drive::ScriptRunner& runner, const std::vector<std::string>& words) {
  if (words.empty()) throw std::runtime_error("write \"all\", or the numbers of scripts");
  std::set<int> scripts = allScripts(), levels;
  auto interruption = kInterruptions.find(words.back());
  Pupil pupil{
      runner, interruption == kInterruptions.end() ? Interruption{"", ""} : interruption->second,
      words.back() == "check"};
  for (int script : scripts)
    if (words[0] == "all" || std::ranges::count(words, std::to_string(script))) levels.insert(Pupil::levelOf(script));
  if (levels.empty()) throw std::runtime_error("there is no script with this number");
  for (int level : levels) {
    if (!pupil.enter(level) || (scripts.contains(level) && !pupil.follow(level))) return false;
    for (int script : scripts) {
      if (pupil.isStepLimitReached()) return true;
      if (Pupil::isLesson(script) || Pupil::levelOf(script) != level) continue;
      if (!pupil.playUntilScript(script) || !pupil.follow(script)) return false;
    }
  }
  return pupil.errorCount == 0;
}

drive::Command command("scripts", playScripts);

}  // namespace
