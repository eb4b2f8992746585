// Plays the guide's scripts where they belong, as a pupil who does what he is told:
//
//   scripts 1 900005 pause     these, or all; at each step the player first does what is named last, if anything:
//                              pause, key, minimise, or leave, and comes back
//
// With the launch parameter "pictures" there is one of each step.
#include <filesystem>
#include <set>

#include "base/Log.h"
#include "drive/Play.h"
#include "drive/Scene.h"
#include "game/guide/GuideManager.h"
#include "game/guide/ScreenBlock.h"
#include "game/scenes/Scenes.h"
#include "platform/app/App.h"
#include "platform/display/DisplayObject.h"
#include "platform/time/Clock.h"

namespace {

using board::GemCoord, drive::findShown, ::guide::GuideManager, ::guide::ScreenBlock;

// Numbers from kWins up stand for scripts that start late in a battle, after bring() has caused
// what they wait for. Lower numbers are those of the levels that they open.
constexpr int kNurse = GuideManager::GUIDE_ADD_BLOOD_ACTION_INDEX, kWins = 900000;

std::string at(base::Point place) { return fmt::format("{:.0f} {:.0f}", place.x, place.y); }

// The only swap that the lesson allows.
std::string swap(const board::GemMapData& board) {
  // Looking only down and to the right meets each pair of neighbors once: {2, 3} and {3, 3} are
  // tested when the loop is at {2, 3}.
  for (const auto& gem : board.getMapData())
    for (auto [down, right] : {std::pair{1, 0}, {0, 1}}) {
      arena::Cell there{gem->cell.row + down, gem->cell.col + right};
      // The neighbor of a gem in the last row or column lies outside the board, so the cell is
      // checked before the board is asked for its gem.
      const board::ModelGem* other = GemCoord::isCellValid(there) ? board.gem(there) : nullptr;
      if (other && board.canGemChangePos(gem.get(), other) && !board.checkPosChangeLimit(*gem, *other))
        return "drag " + at(GemCoord::getStandLocFromCoord(gem->cell)) + " " +
               at(GemCoord::getStandLocFromCoord(there)) + " 200";
    }
  return "say no swap is allowed";
}

// Reads the next command off the guide's mask. Without a mask, or with one that is maskOnly(), it
// taps a fixed place. Otherwise the target list tells whether gems must be swapped; if not, the
// first hole is tapped, so there must be one.
std::string wanted() {
  auto* mask = dynamic_cast<ScreenBlock*>(findShown("screenBlock"));
  if (!mask || mask->maskOnly()) return "tap 480 560";
  bool moves = std::ranges::count(mask->targetList(), "sync_guide_gem_moved");
  return moves ? swap(*GuideManager::battle()->board) : "tap " + at(mask->holes()[0]);
}

// Each entry ends by undoing what it began, so that the step can follow. "leave" has no entry,
// since follow() must count steps for it.
const std::map<std::string, const char*> kInterruptions = {
    {"pause", "tap name:BtnLevelPause\nwait 500\nexpect no name:GuideManager\ntap name:BtnLevelPause"},
    {"key", "key BACK\nwait 500\nexpect no name:GuideManager\nkey BACK"},
    {"minimise", "minimise\nwait 500\nrestore"},
};

// One who has been told what to do, and does it.
struct Pupil {
  drive::Play& play;
  const std::string between;

  // Level numbers hold the stage in the ten-thousands and count levels from 1, while the scenes
  // count from 0: 10003 becomes stage 1, level 2.
  bool enter(int level) {
    // The callback shares the flag, because it may still run after the wait of 20 s below has
    // given up and this method has returned.
    auto stands = std::make_shared<bool>();
    scenes::enterGemSceneAction(
        {.stage = level / 10000, .level = level % 10000 - 1}, {.shown = [stands] { *stands = true; }});
    for (int i = 0; i < 200 && !*stands; ++i) play.wait(100);
    play.wait(1000);
    return *stands;
  }

  // Each time one step further.
  bool leave(int level) {
    return play.run(R"(
      tap name:BtnLevelPause
      wait 500
      tap name:BtnMainMenu
      until name:HudMenuMain 9000
      wait 1500
      expect no name:GuideManager
      expect input)") &&
           enter(level);
  }

  bool follow(int script) {
    // Reaching this number is a failure, so a script may take 8 steps at most, and a guide that is
    // stuck can't hold up the play forever.
    constexpr int kMost = 9;
    double start = platform::Clock::now();
    int step = 0, left = 0;
    for (; GuideManager::getExistInstance() && step < kMost; play.wait(900)) {
      ++step;
      if (!platform::App::launchParameter("pictures").empty()) play.run(fmt::format("shot {}-{}.png", script, step));
      // The pupil leaves at step 1, returns, does step 1, leaves at step 2, and so on. The guide
      // starts anew each time, so step returns to 0 while left keeps the farthest step. Scripts
      // from kWins up are excluded, because leave() doesn't repeat bring().
      if (between == "leave" && step > left && script < kWins) {
        left = std::exchange(step, 0);
        if (!leave(script)) return false;
        continue;
      }
      auto first = kInterruptions.find(between);
      if (first != kInterruptions.end() && findShown("BtnLevelPause") && !play.run(first->second)) return false;
      if (!play.run("wait 300\n" + wanted())) return false;
    }
    base::log("script {}: {} steps, {:.1f} s", script, step, (platform::Clock::now() - start) / 1000);
    return step && step < kMost && play.run("expect input\nexpect no log waits for what can't happen");
  }

  // What begins later in the battle.
  bool bring(int script) {
    battle::Battle& battle = *GuideManager::battle();
    while (!battle.runs(battle::Lane)) play.wait(100);  // behind the banner
    arena::Side own = arena::Side::Right;
    // Dividing by the difficulty's factor makes the blow smaller where that factor is larger: with
    // 1000 hp and a factor of 1.5 it is 400.
    if (script == kNurse)
      battle.lane->baseOf(own)->takeDamageDirectly(
          int(battle.playerBaseHp() * 0.6 / battle.difficulty.of(own).baseDirect));
    else
      battle.judge->playerWin();
    return play.run("until name:GuideManager\nwait 1700");
  }
};

// Script 900005 belongs to level 5, and 10003 to level 10003.
int levelOf(int script) { return script == kNurse ? 1 : script % kWins; }

std::set<int> all() {
  std::set<int> found;
  for (const auto& file : std::filesystem::directory_iterator("content/guide")) {
    std::string name = file.path().stem();
    if (name.starts_with("guide_")) found.insert(std::stoi(name.substr(6)));
  }
  return found;
}

bool playScripts(drive::Play& play, const std::vector<std::string>& words) {
  // Collecting levels first means that each is entered once, however many of its scripts are
  // named. Its other scripts are played as well: 900005 brings script 5 along if there is one.
  std::set<int> scripts = all(), levels;
  Pupil pupil{play, words.back()};
  for (int script : scripts)
    if (words[0] == "all" || std::ranges::count(words, std::to_string(script))) levels.insert(levelOf(script));
  for (int level : levels) {
    if (!pupil.enter(level) || (scripts.contains(level) && !pupil.follow(level))) return false;
    for (int script : scripts)
      if (script >= kWins && levelOf(script) == level && !(pupil.bring(script) && pupil.follow(script))) return false;
  }
  return true;
}

drive::Command command("scripts", playScripts);

}  // namespace
