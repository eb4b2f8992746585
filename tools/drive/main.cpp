// Plays the game, or a small scene, from a script.
#include <unistd.h>

#include <cstring>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>
#include <sstream>

#include "base/Log.h"
#include "drive/Play.h"
#include "drive/Scene.h"
#include "engine/core/GameEnds.h"
#include "engine/core/TimeUtil.h"
#include "game/shell/Entry.h"
#include "platform/app/App.h"
#include "platform/display/DisplayObject.h"
#include "platform/display/Renderer.h"
#include "platform/files/Files.h"
#include "platform/time/Clock.h"

namespace {

constexpr const char* kHelp = R"(drive [option…] [script.play…] [name=value…]
Plays the game from scripts; without one, from what is typed. The game service is part of the play.

  --out DIR       for its pictures; by default here
  --scene NAME    a small scene instead of the game; a script may name its own in its first line: # scene: NAME
  --size W H      of the window
  --window        seen, and in real time
  --real          in real time
  --online        with the game service that runs on this machine, in real time
  --package DIR   by default package
  --home DIR      what the player has; by default nothing
  --check-guides  instead of a script: plays every lesson of content/guide, and names what is wrong with it
name=value is a launch parameter, which some scenes ask for. language=kr is for all: the game starts as on a
device that speaks it.

A script has one command a line; "#" begins a comment:

  until name:btnStart 9000   waits for an object to be shown, at most so many ms (usually 5000); also, before the back
                             key or after closing: until input, until no name:mask, or what else one may expect
  tap name:btnStart          waits up to 5 s until it is shown, rests, and nothing keeps a finger from it; no "wait"
                             is needed before. Or at once, whatever is there: tap 480 320 (units of the stage)
  drag 100 300 700 300 250   from, to, ms
  press 1 480 320 | move 1 500 320 | lift 1    single fingers
  key BACK | type abc        BACK, ENTER, BACKSPACE, TAB, SPACE or a character
  size 1280 800 | minimize | restore | drop-context | memory 400000
  connection online          connects the game to its service; at first, it is offline. "connection offline" cuts the
                             connection; with "connection no-answers", requests arrive, but their answers are lost
  wait 400 | shot title.png | say text
  tree                       tells all that is shown, with its place
  stats                      also the processor time of the turns since the last ones, and of the slowest
  expect draws 40            at most; also: expect name:x, expect log text, expect textures 300, expect input,
                             expect tap name:x (a finger can reach it); each with "no" before it: expect no name:x
  fight 300                  plays the battle to its end as people do, in at most so many seconds; "fight 20 won": it
                             is won then, if it isn't before; "fight 20 on": it may go on
  monkey 7 60                random taps, of two fingers at times, while a third one rests somewhere, drags and back
                             keys from a seed, for so many seconds

tools/drive/scenes/ has more commands, each told at the top of its file.
)";

std::string contentOf(std::istream& in) {
  std::ostringstream text;
  text << in.rdbuf();
  return text.str();
}

std::string sceneOf(const std::string& script) {
  constexpr std::string_view kHeader = "# scene: ";
  std::ifstream in(script);
  std::string line;
  std::getline(in, line);
  return line.starts_with(kHeader) ? line.substr(kHeader.size()) : "";
}

// The game asks the device for its language, and the device its environment.
void speak(const std::string& code) {
  static const std::map<std::string, const char*> languages = {{"en", "en_US"}, {"cn", "zh_CN"}, {"kr", "ko_KR"}};
  auto known = languages.find(code);
  setenv("LANGUAGE", known == languages.end() ? code.c_str() : known->second, 1);
}

}  // namespace

int main(int count, char** arguments) {
  namespace fs = std::filesystem;
  platform::App::Options options;
  options.visible = false;
  drive::Play::Options play;
  std::string scene, package = "package", home;
  bool online = false, checksGuides = false;
  std::vector<std::string> scripts;
  for (int i = 1; i < count; ++i) {
    std::string word = arguments[i];
    auto next = [&] { return std::string(i + 1 < count ? arguments[++i] : ""); };
    if (word == "--scene")
      scene = next();
    else if (word == "--real")
      play.stepped = false;
    else if (word == "--online") {
      online = true;
      play.stepped = false;
    } else if (word == "--window") {
      options.visible = true;
      play.stepped = false;
    } else if (word == "--size") {
      options.width = std::stoi(next());
      options.height = std::stoi(next());
    } else if (word == "--check-guides")
      checksGuides = true;
    else if (word == "--package")
      package = next();
    else if (word == "--home")
      home = next();
    else if (word == "--out")
      play.folder = next();
    else if (word.starts_with("--")) {
      std::fputs(kHelp, stdout);
      return word != "--help";
    } else if (word.find('=') != word.npos) {
      options.arguments.push_back(word);
      if (word.starts_with("language=")) speak(word.substr(word.find('=') + 1));
    } else
      scripts.push_back(word);
  }
  if (scene.empty() && !scripts.empty()) scene = sceneOf(scripts[0]);
  if (checksGuides) scene = "lesson";
  bool ownHome = home.empty();
  if (ownHome) home = (fs::temp_directory_path() / ("velbrook-home-" + std::to_string(getpid()))).string();
  if (ownHome) fs::remove_all(home);  // removes what a killed program with the same process number has left
  if (const fs::path written = fs::path(home) / "installed"; fs::exists(written) && !fs::exists(written / ".version")) {
    std::fprintf(stderr, "%s is not the game's, which would empty it: name another --home\n", written.c_str());
    return 1;
  }
  platform::Files::setFolders(package, home);
  if (play.stepped) platform::Clock::stepByHand(core::TimeUtil::fromLocal({2026, 1, 1}));
  auto service = std::make_unique<service::Service>(service::Service::Options{.data = home + "/service.db"});
  play.line = &drive::connection();
  if (!online) drive::serve(service);
  if (!platform::App::open(options)) return 1;
  platform::Renderer::showFrames(!play.stepped);  // in stepped time only the written pictures are ever seen
  bool good = true;
  if (scene.empty())
    shell::Entry::start();
  else
    good = drive::show(scene);

  drive::Play player(play);
  if (checksGuides)
    good = player.run("until name:GuideManager 20000\nscripts all check\nexpect no log nothing shown is called");
  else if (scripts.empty())
    good = good && player.run(contentOf(std::cin));
  for (const std::string& script : scripts) {
    std::ifstream in(script);
    if (!in) base::log("cannot read {}", script);
    good = good && in && player.run(contentOf(in));
  }
  if (!scene.empty()) core::endGame();  // a scene must be ended here; the whole game ends itself
  platform::App::close();
  service = nullptr;
  if (ownHome) fs::remove_all(home);
  std::string alive = base::livingObjects();
  if (!alive.empty()) base::log("still alive:\n{}", alive);
  return good && alive.empty() ? 0 : 1;
}
