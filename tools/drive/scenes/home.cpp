// Commands that lead to the menu, and through it:
//
//   home             goes to the first page of the menu from any screen, and logs in if necessary
//   speak kr         selects this language on the title screen
//   card stage-2     scrolls the menu until this card is visible, and taps it
//   each BtnGet      taps all objects with this name
//   if name:x …      runs the command that follows on the same line, but only if x is visible
#include "base/Log.h"
#include "drive/ScriptRunner.h"
#include "drive/Setup.h"
#include "engine/texts/LanguageManager.h"
#include "platform/display/DisplayObject.h"
#include "rules/profile/Progress.h"

namespace {

using drive::findShown, drive::nameIn, drive::ScriptRunner, profile::Player, profile::Progress;
using Words = std::vector<std::string>;

// The name of an object, and the command that leads closer to the menu if the object is visible. The first row with a
// visible object counts.
constexpr std::pair<const char*, const char*> kReactions[] = {
    {"btnSkip", "tap name:btnSkip"},
    {"wonShows", "until input\nif name:wonShows key BACK\nuntil no name:wonShows"},
    {"btnNo", "tap name:btnNo"},
    {"btnYes", "tap name:btnYes"},
    {"FormAchievementNotice", "tap name:BtnClose"},
    {"GuideManager", "tap 480 600"},
    {"FormBattleResult", "key BACK"},
    {"loseExit", "tap name:loseExit"},
    {"FormSignIn", "tap name:btnQuit"},
};

// The language that the script has selected, or an empty string. The choice is saved on the device, so it has to be
// repeated after a change to a new device.
std::string language;
bool selectLanguage(ScriptRunner& runner) {
  if (language.empty() || texts::LanguageManager::CURRENT_LANGUAGE_TYPE == language) return true;
  return runner.run(
      "if name:formOnlineLogin tap name:Cancle\ntap name:language\nuntil name:FormSelectLanguage\nwait 900\n"
      "tap name:" +
      language + "\ntap name:btnYes\nwait 3000\nuntil name:FormLogin 20000\nwait 3000");
}

bool isGuest = false;

// Goes from the title screen to the menu, with a login if the player has an account. It types the user name only if the
// device doesn't remember it.
bool enterMenu(ScriptRunner& runner) {
  if (!runner.run("until name:FormLogin 20000\nwait 3000") || !selectLanguage(runner)) return false;
  if (isGuest)
    return runner.run(
        "if name:formOnlineLogin tap name:Cancle\ntap name:newGame\nuntil name:HudMenuMain 20000\nwait "
        "2500");
  if (!findShown("formOnlineLogin") && !runner.run("tap name:newGame\nwait 2500")) return false;
  if (findShown("formOnlineLogin")) {
    if (Player::localLastOnlineUserInfo().empty() && !runner.run("tap name:userName\ntype anna")) return false;
    if (!runner.run("tap name:password\ntype secret\ntap name:Login")) return false;
  }
  return runner.run("until name:HudMenuMain 20000\nwait 2500\nif name:FormSignIn tap name:noTick\nwait 3000");
}

bool isTouchable(platform::DisplayObject* object) {
  while (object && object->touchable()) object = object->parent();
  return !object;
}

// Goes to the first page of the menu, and closes everything that covers it.
bool goHome(ScriptRunner& runner) {
  constexpr int kMaxSteps = 60;
  auto isUncovered = [] {
    auto* stages = findShown("stage-0");
    auto* input = platform::Stage::current();
    return stages && input->input() && !findShown("mask") && !findShown("wonShows");
  };
  for (int steps = 0; steps < kMaxSteps; ++steps) {
    if (isUncovered()) {
      runner.wait(1500);  // the cards slide in
      auto* hand = findShown("hand");
      bool isGuided = hand && !isTouchable(findShown("versus")) && Progress::isStageLevelOpen(0, 1);
      if (!isGuided && isUncovered()) {
        isGuest = !Player::isOnlineUser();
        return true;
      }
      base::Point tip = isGuided ? hand->toStage({0, 0}) : base::Point();
      if (isGuided && !runner.run(fmt::format("tap {} {}\nwait 3000", tip.x, tip.y))) return false;
      continue;
    }
    if (findShown("FormLogin") && !findShown("btnYes")) {
      if (!enterMenu(runner)) return false;
      continue;
    }
    const char* script = "key BACK";
    for (auto [form, reaction] : kReactions)
      if (findShown(form)) {
        script = reaction;
        break;
      }
    if (!runner.run(script)) return false;
    runner.wait(900);
  }
  base::log("cannot get to the menu");
  return runner.run("shot lost.png") && false;
}

void collect(platform::DisplayObject* object, const std::string& name, std::vector<base::Point>& into) {
  if (!object->visible() || object->alpha() <= 0 || !object->touchable()) return;
  if (object->name == name) {
    base::Rect box = object->stageBounds();
    into.push_back({box.x + box.width / 2, box.y + box.height / 2});
  }
  if (auto* container = dynamic_cast<platform::Container*>(object))
    for (int i = 0; i < container->numChildren(); ++i) collect(container->childAt(i), name, into);
}

// Taps all objects with this name that are on the screen when the command begins.
bool tapEach(ScriptRunner& runner, const Words& words) {
  std::vector<base::Point> positions;
  collect(platform::Stage::current(), words.at(0), positions);
  for (base::Point position : positions)
    if (position.x > 0 && position.x < platform::kStageWidth && position.y > 0 && position.y < platform::kStageHeight)
      if (!runner.run(fmt::format("tap {} {}\nwait 1500", position.x, position.y))) return false;
  return true;
}

drive::Command homeCommand("home", [](ScriptRunner& runner, const Words&) { return goHome(runner); });
drive::Command speakCommand("speak", [](ScriptRunner& runner, const Words& words) {
  language = words.at(0);
  return selectLanguage(runner);
});
drive::Command eachCommand("each", tapEach);
drive::Command card("card", [](ScriptRunner& runner, const Words& words) {
  constexpr int kPulls = 6;
  for (int pulls = 0; pulls < kPulls; ++pulls) {
    auto* card = findShown(words.at(0));
    if (!card) return false;
    base::Rect box = card->stageBounds();
    double center = box.x + box.width / 2;
    if (center > 0 && center < platform::kStageWidth) return runner.run("tap name:" + words[0]);
    if (!runner.run(center < 0 ? "drag 300 330 700 330 200\nwait 1500" : "drag 700 330 300 330 200\nwait 1500"))
      return false;
  }
  return false;
});
std::string joined(const Words& words, std::size_t first) {
  std::string text;
  for (std::size_t i = first; i < words.size(); ++i) text += words[i] + ' ';
  return text;
}

drive::Command ifCommand("if", [](ScriptRunner& runner, const Words& words) {
  return !findShown(nameIn(words.at(0))) || runner.run(joined(words, 1));
});

}  // namespace
