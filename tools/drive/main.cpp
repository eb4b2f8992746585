// Plays the game from a script, or runs a small test scene.
#include <unistd.h>

#include <cstring>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>
#include <optional>
#include <sstream>

#include "base/Log.h"
#include "drive/FrameComparison.h"
#include "drive/ScriptRunner.h"
#include "drive/Setup.h"
#include "engine/core/GameEnds.h"
#include "engine/core/TimeUtil.h"
#include "game/shell/Entry.h"
#include "platform/app/App.h"
#include "platform/display/DisplayObject.h"
#include "platform/display/Renderer.h"
#include "platform/files/Files.h"
#include "platform/time/Clock.h"
#include "sim/Numbers.h"

namespace {

// `--help` prints this text as it stands, and the error for an unknown option refers to it.
// Nothing derives it from the code, so a new option needs both a branch in `main` and an entry
// here.
constexpr const char* kHelp = R"(drive [OPTION…] [SCRIPT.play…] [NAME=VALUE…]

Plays the game from scripts. It has a game service of its own.

Without a script, or with the script "-", each command is read from standard input and runs as soon as it arrives. The
log then says "done: …" or "failed: …". The game's time only passes while a command runs, so you can look at a
screenshot before you decide on the next tap:

  mkfifo commands
  drive < commands & sleep infinity > commands &    # "sleep" keeps the pipe open
  echo shot now.png > commands

  --out DIR       saves screenshots in this folder; default: the current one
  --scene NAME    runs a small test scene instead of the game; a script can name one in its first line: # scene: NAME
  --size W H      sets the size of the window
  --window        shows the window, in real time
  --real          runs in real time, instead of as fast as possible
  --compare       also draws each frame into the window, as for players, and fails if any frame that it checks clearly
                  differs from a screenshot
  --online        uses the game service that runs on this machine, in real time
  --package DIR   loads the packed content from this folder; default: package
  --home DIR      keeps the player's data and the date in this folder; default: a new player, whose data is deleted in
                  the end
  --check-guides  plays all lessons in content/guide and reports errors in them, instead of running a script

NAME=VALUE sets a launch parameter. "language=kr" sets the language of the device. Test scenes have other parameters,
which the top of their source in tools/drive/scenes/ describes.

A script has one command per line; "#" begins a comment:

  tap name:btnStart          taps an object, but first waits up to 5 s until it is visible, at rest and not covered
  tap 480 320                taps a position immediately. The stage has 960 x 640 units
  drag 100 300 700 300 250   drags from the first position to the second, in 250 ms
  press 1 480 320            puts finger 1 on the screen; "move 1 500 320" moves it, and "lift 1" lifts it
  key BACK                   presses BACK, ENTER, BACKSPACE, TAB, SPACE or a character
  type abc                   enters this text
  wait 400                   waits 400 ms
  until name:btnStart 9000   waits until the object is visible, for at most 9000 ms; default: 5000. It can also wait for
                             any other condition of "expect", such as "until input" before you press the back key.
                             Add the time if a text ends with a number: "until log level 3 5000"
  expect name:btnStart       fails if no object with this name is visible. Other conditions:
  expect tap name:btnStart     a tap can reach the object
  expect input                 input isn't blocked
  expect log some text         one of the last 99 lines of the log contains this text
  expect draws 40              the last frame had at most 40 draw calls
  expect textures 300          all textures need at most 300 MB
  expect text name:won 1       the first text in this object is "1"
  expect no name:btnStart      "no" reverses any condition
  shot title.png             saves a screenshot
  say some text              writes this text to the log
  tree                       logs all objects on the screen, with their positions and sizes
  stats                      logs draw calls, memory, and the processor time since the last "stats"
  swap                       makes a move with a slow finger, and fails if the battle is paused afterwards
  fight 300                  plays the battle like a real player, and fails if it isn't over after 300 s
  fight 20 won                 wins the battle after 20 s, if it isn't over by then
  fight 20 on                  plays for up to 20 s; the battle doesn't have to be over then
  monkey 7 60                makes random taps, drags and key presses for 60 s; 7 is the seed
  size 1280 800              changes the size of the window
  minimize, restore          minimizes the window, or restores it
  drop-context               discards all textures, as if the graphics driver had restarted
  memory 400000              simulates a device with this much memory, in KB
  connection online          connects the game to its service; at first, it is offline. "connection offline" cuts the
                             connection; with "connection no-answers", requests arrive, but their answers are lost

The sources in tools/drive/scenes/ add more commands, and describe them at the top.
)";

// Copies the rest of the stream in one go, with its line breaks. If there is nothing to read, the
// copy only sets the fail bit of `text`, and the result is an empty string.
std::string contentOf(std::istream& in) {
  std::ostringstream text;
  text << in.rdbuf();
  return text.str();
}

// Looks at the first line only: "# scene: battle" gives "battle". The prefix must match exactly,
// and everything after it belongs to the name, even spaces at the end. If the file can't be
// opened, `line` stays empty and so does the result, which means the whole game.
std::string sceneOf(const std::string& script) {
  constexpr std::string_view kHeader = "# scene: ";
  std::ifstream in(script);
  std::string line;
  std::getline(in, line);
  return line.starts_with(kHeader) ? line.substr(kHeader.size()) : "";
}

// Sets the language of the device, which the game reads from the environment.
void setDeviceLanguage(const std::string& code) {
  static const std::map<std::string, const char*> languages = {{"en", "en_US"}, {"cn", "zh_CN"}, {"kr", "ko_KR"}};
  // "kr" becomes "ko_KR", while a code that isn't in the map, such as "fr", is passed on
  // unchanged. The last argument of `setenv` replaces a value that the user's environment already
  // has.
  auto known = languages.find(code);
  setenv("LANGUAGE", known == languages.end() ? code.c_str() : known->second, 1);
}

// Whether the game didn't create this folder, which it empties when its version changes. The game first writes
// ".version" there; after an early kill, there may be only ".version.new" or nothing.
bool isForeign(const std::filesystem::path& folder) {
  namespace fs = std::filesystem;
  // A path that doesn't exist yet is fine, but an existing file in place of the folder counts as
  // foreign.
  if (!fs::is_directory(folder)) return fs::exists(folder);
  auto isOther = [](const fs::directory_entry& entry) { return entry.path().filename() != ".version.new"; };
  // A folder with ".version" belongs to the game, whatever else it contains. Without it, one entry
  // other than ".version.new" is enough to make the folder foreign; an empty folder isn't.
  return !fs::exists(folder / ".version") && std::ranges::any_of(fs::directory_iterator(folder), isOther);
}

}  // namespace

// Reads the options, chooses the scene, prepares the home folder, clock and service, and only then
// opens the app. After the scripts, it takes these apart again and checks for leftover objects.
// The `try` covers the whole function, so that a wrong option ends in a one-line message and exit
// code 1.
int main(int count, char** arguments) try {
  namespace fs = std::filesystem;
  platform::App::Options options;
  options.visible = false;
  drive::ScriptRunner::Options runnerOptions;
  std::string scene, package = "package", home;
  bool online = false, checksGuides = false, compares = false;
  std::vector<std::string> scripts;
  // `--real`, `--online` and `--window` can each switch the simulated clock off, and no option
  // switches it on again, so their order doesn't matter. For options with a single value, the last
  // one wins.
  for (int i = 1; i < count; ++i) {
    std::string argument = arguments[i];
    // Also moves `i` forward, so that the loop doesn't take the value for an option or a script.
    // Call it exactly once for each value.
    auto next = [&] {
      if (i + 1 == count) throw std::invalid_argument(argument + " needs a value");
      return std::string(arguments[++i]);
    };
    if (argument == "--scene")
      scene = next();
    else if (argument == "--real")
      runnerOptions.stepsClock = false;
    else if (argument == "--compare")
      compares = true;
    else if (argument == "--online") {
      online = true;
      runnerOptions.stepsClock = false;
    } else if (argument == "--window") {
      options.visible = true;
      runnerOptions.stepsClock = false;
    } else if (argument == "--size") {
      // Two separate statements guarantee that the width is taken before the height.
      options.width = sim::numberIn(next(), 1);
      options.height = sim::numberIn(next(), 1);
    } else if (argument == "--check-guides")
      checksGuides = true;
    else if (argument == "--package")
      package = next();
    else if (argument == "--home")
      home = next();
    else if (argument == "--out")
      runnerOptions.screenshotFolder = next();
    else if (argument == "--help") {
      std::fputs(kHelp, stdout);
      return 0;
    } else if (argument.starts_with("--")) {
      throw std::invalid_argument("unknown option " + argument + "; --help lists them");
    } else if (argument.find('=') != argument.npos) {
      options.arguments.push_back(argument);
      if (argument.starts_with("language=")) setDeviceLanguage(argument.substr(argument.find('=') + 1));
    } else
      scripts.push_back(argument);
  }
  // `--scene` takes precedence over the header of a script, and only the first script's header
  // counts. All scripts then run in that one scene. The guide check replaces either choice,
  // because it needs the scene that shows lessons.
  if (scene.empty() && !scripts.empty()) scene = sceneOf(scripts[0]);
  if (checksGuides) scene = "lesson";
  bool isTemporaryHome = home.empty();
  // The process id keeps the players of simultaneous runs apart.
  if (isTemporaryHome) home = (fs::temp_directory_path() / ("velbrook-home-" + std::to_string(getpid()))).string();
  if (isTemporaryHome) fs::remove_all(home);  // a killed process with the same id may have left files there
  // This check must come before the game gets its folders, because the game may empty this one. A
  // new temporary home passes, since it doesn't exist at this point.
  if (const fs::path installed = fs::path(home) / "installed"; isForeign(installed)) {
    std::fprintf(stderr, "%s has files that the game would delete. Choose another --home\n", installed.c_str());
    return 1;
  }
  platform::Files::setFolders(package, home);
  const std::string dateFile = home + "/date";
  // A new player starts at the beginning of 2026, in local time, so that runs with the simulated
  // clock don't depend on today's date. With a lasting `--home`, the file holds the time at which
  // the previous simulated run ended, and the next one continues from there.
  std::int64_t date = core::TimeUtil::fromLocal({2026, 1, 1});
  std::ifstream(dateFile) >> date;  // the date stays the same if there is no file
  if (runnerOptions.stepsClock) platform::Clock::stepByHand(date);
  std::unique_ptr<service::Service> service;
  // Refers to local variables of `main`, so it can only be called while `main` runs.
  drive::restartService = [&] {
    // The old service must be gone before the new one is constructed. With the assignment below
    // alone, both would exist for a moment and use the same database file.
    service = nullptr;
    service = std::make_unique<service::Service>(service::Service::Options{.data = home + "/service.db"});
  };
  drive::restartService();
  // One call is enough, even if a script restarts the service later, because the transport looks
  // at `service` again for each request. With `--online`, the game keeps its usual transport.
  if (!online) drive::sendRequestsTo(service);
  if (!platform::App::open(options)) return 1;
  // With a simulated clock, frames are only needed for screenshots.
  platform::Renderer::showFrames(!runnerOptions.stepsClock || compares);
  std::optional<drive::FrameComparison> comparison;
  // The runner copies its options, so the pointer has to be set before the runner is created. The
  // `optional` owns the comparison.
  if (compares) runnerOptions.comparison = &comparison.emplace(runnerOptions.screenshotFolder);
  bool succeeded = true;
  if (scene.empty())
    shell::Entry::start();
  else
    succeeded = drive::openSetup(scene);

  // All scripts share this runner and the running game, so each script continues where the
  // previous one stopped.
  drive::ScriptRunner runner(runnerOptions);
  // Standard input is only the default if there is neither a guide check nor a script. Scripts
  // that are named together with `--check-guides` still run after it.
  if (checksGuides)
    succeeded =
        runner.run("until name:GuideManager 20000\nscripts all check\nexpect no log there is no visible object named");
  else if (scripts.empty())
    scripts.push_back("-");
  for (const std::string& script : scripts) {
    if (script == "-") {
      // `succeeded` comes first, so after a failure, or if the scene doesn't exist, the remaining
      // scripts are skipped. The loop still ends normally, and the cleanup below takes place.
      succeeded = succeeded && runner.runLive(std::cin);
      continue;
    }
    std::ifstream in(script);
    if (!in) base::log("cannot read {}", script);
    // A script that can't be read counts as failed, rather than as an empty one that succeeds.
    succeeded = succeeded && in && runner.run(contentOf(in));
  }
  // Get the verdict before the comparison is destroyed. The runner still has a pointer to it, so
  // no frame may run through the runner from here on.
  if (comparison && !comparison->succeeded()) succeeded = false;
  comparison.reset();
  if (!scene.empty()) core::endGame();  // without a test scene, the game calls this itself
  platform::App::close();
  // The service keeps its database in the home folder, so it has to end before that folder is
  // deleted.
  service = nullptr;
  if (runnerOptions.stepsClock) std::ofstream(dateFile) << platform::Clock::wall();
  if (isTemporaryHome) fs::remove_all(home);
  // Comes after the whole cleanup, so that only objects that nothing has released are left. Even
  // one of them makes the run fail, although every script may have succeeded.
  std::string alive = base::livingObjects();
  if (!alive.empty()) base::log("objects that were never released:\n{}", alive);
  return succeeded && alive.empty() ? 0 : 1;
} catch (const std::invalid_argument& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
