// Commands that lead to the menu, and through it:
//
//   home             goes to the first page of the menu from any screen, and logs in if necessary
//   speak kr         selects this language on the title screen
//   card stage-2     scrolls the menu until this card is visible, and taps it
//   each BtnGet      taps all objects with this name
//   if name:x TAP…   runs the command that follows, but only if x is visible
#include "base/Log.h"
#include "drive/Play.h"
#include "drive/Scene.h"
#include "engine/texts/LanguageManager.h"
#include "platform/display/DisplayObject.h"
#include "rules/profile/Progress.h"

namespace {

using drive::findShown, drive::Play, profile::Player, profile::Progress;
using Words = std::vector<std::string>;

// What to do on the way home if an object with this name is visible. The first row that fits counts.
constexpr std::pair<const char*, const char*> kWayHome[] = {
    {"btnSkip", "tap name:btnSkip"},
    {"wonShows", "tap 480 380"},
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
bool speak(Play& play) {
  if (language.empty() || texts::LanguageManager::CURRENT_LANGUAGE_TYPE == language) return true;
  return play.run(
      "if name:formOnlineLogin tap name:Cancle\ntap name:language\nuntil name:FormSelectLanguage\nwait 900\n"
      "tap name:" +
      language + "\ntap name:btnYes\nwait 3000\nuntil name:FormLogin 20000\nwait 3000");
}

bool isGuest = false;

// Goes from the title screen to the menu, with a login if the player has an account. It types the user name only if the
// device doesn't remember it.
bool comeIn(Play& play) {
  if (!play.run("until name:FormLogin 20000\nwait 3000") || !speak(play)) return false;
  if (isGuest)
    return play.run(
        "if name:formOnlineLogin tap name:Cancle\ntap name:newGame\nuntil name:HudMenuMain 20000\nwait "
        "2500");
  if (!findShown("formOnlineLogin") && !play.run("tap name:newGame\nwait 2500")) return false;
  if (findShown("formOnlineLogin")) {
    if (Player::localLastOnlineUserInfo().empty() && !play.run("tap name:userName\ntype anna")) return false;
    if (!play.run("tap name:password\ntype secret\ntap name:Login")) return false;
  }
  return play.run("until name:HudMenuMain 20000\nwait 2500\nif name:FormSignIn tap name:noTick\nwait 3000");
}

bool takesTouches(platform::DisplayObject* object) {
  while (object && object->touchable()) object = object->parent();
  return !object;
}

// Goes to the first page of the menu, and closes everything that covers it.
bool goHome(Play& play) {
  constexpr int kPatience = 60;
  auto isBare = [] {
    auto* stages = findShown("stage-0");
    auto* input = platform::Stage::current();
    return stages && input->input() && !findShown("mask") && !findShown("wonShows");
  };
  for (int acts = 0; acts < kPatience; ++acts) {
    if (isBare()) {
      play.wait(1500);  // the cards slide in
      auto* hand = findShown("hand");
      bool led = hand && !takesTouches(findShown("versus")) && Progress::isStageLevelOpen(0, 1);
      if (!led && isBare()) {
        isGuest = !Player::isOnlineUser;
        return true;
      }
      base::Point tip = led ? hand->toStage({0, 0}) : base::Point();
      if (led && !play.run(fmt::format("tap {} {}\nwait 3000", tip.x, tip.y))) return false;
      continue;
    }
    if (findShown("FormLogin") && !findShown("btnYes")) {
      if (!comeIn(play)) return false;
      continue;
    }
    const char* act = "key BACK";
    for (auto [form, way] : kWayHome)
      if (findShown(form)) {
        act = way;
        break;
      }
    if (!play.run(act)) return false;
    play.wait(900);
  }
  base::log("cannot get to the menu");
  return play.run("shot lost.png") && false;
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
bool tapEach(Play& play, const Words& words) {
  std::vector<base::Point> places;
  collect(platform::Stage::current(), words.at(0), places);
  for (base::Point place : places)
    if (place.x > 0 && place.x < platform::kStageWidth && place.y > 0 && place.y < platform::kStageHeight)
      if (!play.run(fmt::format("tap {} {}\nwait 1500", place.x, place.y))) return false;
  return true;
}

drive::Command wayHome("home", [](Play& play, const Words&) { return goHome(play); });
drive::Command speaking("speak", [](Play& play, const Words& words) {
  language = words.at(0);
  return speak(play);
});
drive::Command each("each", tapEach);
// Drags the row of cards until this card is on the screen, then taps it.
drive::Command card("card", [](Play& play, const Words& words) {
  constexpr int kPulls = 6;
  for (int pulls = 0; pulls < kPulls; ++pulls) {
    auto* card = findShown(words.at(0));
    if (!card) return false;
    base::Rect box = card->stageBounds();
    double middle = box.x + box.width / 2;
    if (middle > 0 && middle < platform::kStageWidth) return play.run("tap name:" + words[0]);
    if (!play.run(middle < 0 ? "drag 300 330 700 330 200\nwait 1500" : "drag 700 330 300 330 200\nwait 1500"))
      return false;
  }
  return false;
});
std::string joined(const Words& words, std::size_t first) {
  std::string text;
  for (std::size_t i = first; i < words.size(); ++i) text += words[i] + ' ';
  return text;
}

drive::Command maybe("if", [](Play& play, const Words& words) {
  return !findShown(words.at(0).substr(5)) || play.run(joined(words, 1));
});

}  // namespace
