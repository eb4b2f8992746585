// Days in the life of a player, by taps alone. What he had in the evening must be there in the morning: with an account
// the service holds every record of it.
//
//   days 30          one after another, as kDays has them; then from the first on
//   days 30 en       the same with pictures of all pages on the 1st, 10th, 20th and 30th, such as "en10-shop.png"
//   do mail          one thing of a day
//   speak kr         on the title screen
//   if name:x TAP…   a command that runs only when x is shown
#include <fstream>
#include <sstream>

#include "Archives.h"
#include "base/Log.h"
#include "drive/Play.h"
#include "drive/Scene.h"
#include "engine/texts/LanguageManager.h"
#include "game/shell/Entry.h"
#include "platform/app/App.h"
#include "platform/data/Json.h"
#include "platform/display/DisplayObject.h"
#include "platform/files/Files.h"
#include "platform/time/Clock.h"
#include "rules/profile/Player.h"
#include "rules/profile/PlayerInitData.h"
#include "rules/profile/Progress.h"
#include "service/Database.h"
#include "service/Web.h"

namespace {

using base::Value, drive::findShown, drive::Play, profile::Player, profile::Progress;
namespace fs = std::filesystem;
using Words = std::vector<std::string>;

// Puts the words from `first` on back into one command, with a space after each. If there are
// none, the result is empty.
std::string joined(const Words& words, std::size_t first) {
  std::string text;
  for (std::size_t i = first; i < words.size(); ++i) text += words[i] + ' ';
  return text;
}

// --- a day ---

struct Activity {
  const char *name, *way;  // from the menu's first page
};
// `act` finds an entry by its name, runs its way and then goes home, so an entry may end on any
// page that `goHome` can leave. Names are also used in kDays and by the command `do`, even from
// within another entry, as in "rival". A # inside these raw strings is part of the script, not a
// C++ comment.
constexpr Activity kActivities[] = {
    {"battles", "climb 4 honest"},
    {"research", R"(
      tap name:upgrade
      until name:tech-0
      wait 1500
      spend
    )"},
    {"medals", R"(
      tap name:achievements
      until name:medal-10
      wait 900
      each BtnGetAward
      tap name:arrowRight
      wait 900
      each BtnGetAward
    )"},
    {"tasks", R"(
      tap 50 108  # his clouds count as his own
      until name:FormDailyTaskAward
      wait 900
      each btn_get_light
      tap name:challenge
      wait 500
      each btn_get_light
    )"},
    {"gifts", R"(
      tap name:gift
      until name:BtnOpenGift
      wait 900
      unpack
    )"},
    {"mail", R"(
      tap name:BtnMail
      until name:FormAnnouncement
      wait 1200
      tap name:boxMail0
      wait 700
      tap name:btnReturn
      wait 500
      tap name:btnTabMail
      wait 500
      if name:boxMail0 tap name:boxMail0
      wait 700
      if name:btnGet tap name:btnGet
      wait 4000
    )"},
    {"shop", R"(
      tap name:shop
      wait 1800
      tap name:tab-treasure
      wait 1500
      tap name:buy
      wait 900
      if name:btnYes tap name:btnYes
      wait 1500
    )"},
    {"draw", R"(
      tap name:shop
      wait 1800
      tap name:arrowLeft
      wait 900
      tap name:buy
      until name:FormShowPurchase
      wait 900
      tap name:ironHammer
      wait 900
      if name:btnYes tap name:btnYes
      wait 5000
    )"},
    {"befriended", "befriend"},
    {"friends", R"(
      if name:btn_invite tap name:btn_invite
      wait 1200
      if name:BtnCheckAll_Zi tap name:BtnCheckAll_Zi
      wait 300
      if name:BtnAccept_Zi tap name:BtnAccept_Zi
      wait 2500
    )"},
    {"versus", R"(
      tap name:versus
      until name:FormPVP 9000
      wait 3000
      tap name:BtnMatch
      until name:GemScene 40000
      wait 3000
      fight 400
      until name:FormPVP 20000
      wait 6500
    )"},
    {"rival", R"(
      rival
      wait 2000
      do versus
    )"},
    {"gap", R"(  # in the line, through a battle and a purchase
      line cut
      climb 1 honest
      wait 4000
      line whole
      wait 2000
      home  # by way of the title screen, where it took long
      tap name:upgrade
      until name:tech-0
      wait 1500
      line cut
      tap name:BtnUpgrade
      wait 9000
      line whole
      wait 5000
    )"},
    {"doze", R"(  # in the middle of a battle
      enter
      tap name:level-0
      until name:formBattleInfo
      wait 700
      tap name:play
      until name:GemScene 20000
      wait 3000
      fight 20 on
      minimise
      wait 600000
      restore
      wait 900
      if name:btnYes tap name:btnYes
      fight 900
      wait 3000
    )"},
    {"help", R"(
      enter
      tap name:level-0
      until name:formBattleInfo
      wait 700
      tap name:ask
      until name:FormHelp 20000
      wait 1500
      tap name:X
      wait 900
    )"},
    {"challenge", R"(
      tap name:BtnEnterSterilizationChallenge
      wait 2500
      if name:FormVSHelp tap name:btnNo
      wait 900
      run
    )"},
    {"ranks", R"(
      tap name:BtnEnterSterilizationChallenge
      wait 2500
      if name:btnLastWeek tap name:btnLastWeek
      wait 1500
    )"},
    {"book", R"(
      tap name:bestiary
      until name:entry-0
      wait 900
      tap name:tab-friend
      wait 900
    )"},
};

// Asleep only minimises the program and restores it. The others close and reopen it: Closed with
// the same folders, NewDevice with a fresh storage folder, NewProgram with another installation
// folder but the same storage.
enum class Night { Asleep, Closed, NewDevice, NewProgram };
struct Day {
  // Names from kActivities, separated by spaces and done in this order.
  const char* does;
  Night then;
};
// Repeats after the last entry: the 8th day is like the first, and the 30th, index 29, takes entry
// 29 % 7 = 1.
constexpr Day kDays[] = {
    {"battles research medals tasks", Night::Asleep},
    {"mail battles versus tasks research", Night::Closed},
    {"battles versus tasks shop medals gifts research", Night::NewDevice},
    {"battles challenge rival book research", Night::Asleep},
    {"battles gap challenge versus tasks draw medals research befriended", Night::NewProgram},
    {"help battles friends challenge versus tasks gifts research", Night::Asleep},
    {"doze battles ranks challenge versus tasks research shop", Night::Closed},
};

// What he sees, page by page: "look 10" names the pictures after that day.
constexpr std::pair<const char*, const char*> kPages[] = {
    {"menu", "wait 2500"},
    {"tasks", "tap 50 108\nuntil name:FormDailyTaskAward\nwait 900"},
    {"tasks2", "tap 50 108\nuntil name:FormDailyTaskAward\nwait 900\ntap name:challenge\nwait 900"},
    {"medals", "tap name:achievements\nuntil name:medal-10\nwait 1200"},
    {"medals2", "tap name:achievements\nuntil name:medal-10\nwait 1200\ntap name:arrowRight\nwait 900"},
    {"book", "tap name:bestiary\nuntil name:entry-0\nwait 900\ntap name:entry-4\nwait 700"},
    {"patients", "tap name:bestiary\nuntil name:entry-0\nwait 900\ntap name:tab-friend\nwait 900"},
    {"research", "tap name:upgrade\nwait 2500"},
    {"magic", "tap name:upgrade\nwait 2500\ntap name:tab-magic\nwait 1500"},
    {"shop", "tap name:shop\nwait 2500"},
    {"shop2", "tap name:shop\nwait 2500\ntap name:tab-warriors\nwait 1500"},
    {"shop3", "tap name:shop\nwait 2500\ntap name:tab-exchange\nwait 1500"},
    {"hammers", "tap name:shop\nwait 1800\ntap name:arrowLeft\nwait 900\ntap name:buy\nwait 1500"},
    {"costumes",
     "tap name:shop\nwait 1800\ntap name:arrowLeft\nwait 900\ntap name:buy\nwait 1500\nif name:toCatalogue tap "
     "name:toCatalogue\nwait 900"},
    {"gifts", "tap name:gift\nwait 1500"},
    {"news", "tap name:BtnMail\nwait 1500"},
    {"letter", "tap name:BtnMail\nwait 1500\nif name:boxMail0 tap name:boxMail0\nwait 900"},
    {"settings", "tap name:settings\nwait 1500"},
    {"offers", "if name:crier tap name:crier\nwait 1500"},
    {"bonus", "if name:BtnFirstRecharge tap name:BtnFirstRecharge\nwait 1500"},
    {"challenge", "tap name:BtnEnterSterilizationChallenge\nwait 3500"},
    {"packing", "tap name:BtnEnterSterilizationChallenge\nwait 3500\nif name:BtnStartGame tap name:BtnStartGame\nwait 1500"},
    {"lobby", "tap name:versus\nwait 7000"},
    {"records", "tap name:versus\nwait 7000\nif name:arrow tap name:arrow\nwait 1500"},
    {"costume", "tap name:versus\nwait 7000\ntap 51 194\nwait 1500"},
    {"levels", "enter"},
    {"level", "enter\nif name:level-0 tap name:level-0\nwait 1200"},
};

// By what stands on top.
constexpr std::pair<const char*, const char*> kWayHome[] = {
    {"btnNo", "tap name:btnNo"},
    {"btnYes", "tap name:btnYes"},
    {"FormAchievementNotice", "tap name:BtnClose"},
    {"GuideManager", "tap 480 600"},
    {"FormBattleResult", "key BACK"},
    {"loseExit", "tap name:loseExit"},
    {"FormSignIn", "tap name:btnQuit"},
};

// His language belongs to the device: a new one has to be told.
std::string language = "en";
bool speak(Play& play) {
  if (texts::LanguageManager::CURRENT_LANGUAGE_TYPE == language) return true;
  // The way leads from the title screen back to it. A login form in front is closed first, and the
  // button of a language bears its code as its name, so `language` goes straight into the command.
  return play.run(
      "if name:formOnlineLogin tap name:Cancle\nwait 1500\ntap name:language\nuntil name:FormSelectLanguage\nwait 900\n"
      "tap name:" + language + "\ntap name:btnYes\nwait 3000\nuntil name:FormLogin 20000\nwait 3000");
}

// From the title screen on, where the device may know his account or not.
bool comeIn(Play& play) {
  // The language comes first, because changing it leads back to the title screen and would undo a
  // login form already filled in.
  if (!play.run("until name:FormLogin 20000\nwait 3000") || !speak(play)) return false;
  // The form may stand there already. If not, a new game may open it or lead straight on, so the
  // next line looks again.
  if (!findShown("formOnlineLogin") && !play.run("tap name:newGame\nwait 2500")) return false;
  if (findShown("formOnlineLogin")) {
    // A device that remembers the last user has the name filled in; only a new one needs it typed.
    // The password is typed either way.
    if (Player::localLastOnlineUserInfo().empty() && !play.run("tap name:userName\ntype anna")) return false;
    if (!play.run("tap name:password\ntype secret\ntap name:Login")) return false;
  }
  return play.run("until name:HudMenuMain 20000\nwait 2500\nif name:FormSignIn tap name:noTick\nwait 3000");
}

// Walks up to the root, since one untouchable ancestor is enough to keep touches away. A null
// object counts as taking touches, so a missing button doesn't make `goHome` believe that the
// player is being led.
bool takesTouches(platform::DisplayObject* object) {
  while (object && object->touchable()) object = object->parent();
  return !object;
}

// To the menu's first page, with nothing over it.
bool goHome(Play& play) {
  // Bounds the number of acts, so a page that no act can leave ends in a failure with a picture
  // instead of an endless loop.
  constexpr int kPatience = 60;
  auto isBare = [] {
    auto* stages = findShown("stage-0");
    auto* input = platform::Stage::current();
    return stages && input->input() && !findShown("mask");
  };
  for (int acts = 0; acts < kPatience; ++acts) {
    if (isBare()) {
      play.wait(1500);  // the cards come in
      auto* hand = findShown("hand");
      // The hand means a guide that has to be obeyed only if it also blocks the rest of the menu,
      // here the button "versus", and level 1 of stage 0 is open. Otherwise the menu counts as
      // reached.
      bool led = hand && !takesTouches(findShown("versus")) && Progress::isStageLevelOpen(0, 1);
      // Asks a second time, as a form may have come up during the wait. In that case the loop goes
      // on and closes it.
      if (!led && isBare()) return true;
      base::Point tip = led ? hand->toStage({0, 0}) : base::Point();
      // The hand's own origin is taken as the place it points at, and the tap goes there.
      if (led && !play.run(fmt::format("tap {} {}\nwait 3000", tip.x, tip.y))) return false;
      continue;
    }
    // A question over the title screen has to be answered first, which kWayHome does, before the
    // login can go on.
    if (findShown("FormLogin") && !findShown("btnYes")) {
      if (!comeIn(play)) return false;
      continue;
    }
    // The first entry of kWayHome that is shown wins, so its order matters: a question with both
    // buttons is answered with btnNo, and btnYes is used only where it stands alone. If none is
    // shown, BACK is pressed.
    const char* act = "key BACK";
    for (auto [form, way] : kWayHome)
      if (findShown(form)) {
        act = way;
        break;
      }
    if (!play.run(act)) return false;
    play.wait(900);
  }
  base::log("no way home");
  // The `&& false` keeps the result a failure even if the picture succeeds.
  return play.run("shot lost.png") && false;
}

void collect(platform::DisplayObject* object, const std::string& name, std::vector<base::Point>& into) {
  // What is invisible, fully transparent or untouchable is left out together with everything
  // inside it, as a tap couldn't reach that either.
  if (!object->visible() || object->alpha() <= 0 || !object->touchable()) return;
  if (object->name == name) {
    base::Rect box = object->stageBounds();
    // The middle of the object on the stage, which is where `tapEach` taps.
    into.push_back({box.x + box.width / 2, box.y + box.height / 2});
  }
  if (auto* container = dynamic_cast<platform::Container*>(object))
    for (int i = 0; i < container->numChildren(); ++i) collect(container->childAt(i), name, into);
}

// Those on the screen, as they stand when it begins.
bool tapEach(Play& play, const Words& words) {
  // All places are gathered before the first tap, because a tap may change or remove the objects.
  // For the same reason points are kept, not pointers.
  std::vector<base::Point> places;
  collect(platform::Stage::current(), words.at(0), places);
  // Centres outside the stage of 960 by 640 are skipped, such as x = 1000 in a list that runs on
  // past the edge.
  for (base::Point place : places)
    if (place.x > 0 && place.x < 960 && place.y > 0 && place.y < 640)
      if (!play.run(fmt::format("tap {} {}\nwait 1500", place.x, place.y))) return false;
  return true;
}

// A level for fighters, one for magic, and so on, each of the first line that he can pay, unless a first time leads him
// elsewhere.
bool research(Play& play, const Words&) {
  constexpr const char* kTabs[] = {"tab-warriors", "tab-magic"};
  constexpr int kLines = 3;
  // Ends after six refusals in a row, three lines on each of the two tabs, or when the upgrade
  // button is gone. A purchase sets the count back to 0, so the loop goes on as long as something
  // can be paid.
  for (int tab = 0, refused = 0; refused < 2 * kLines && findShown("BtnUpgrade");) {
    std::string act = "tap name:BtnUpgrade";
    if (findShown("FormAchievementNotice")) {
      act = "tap name:BtnClose";
    } else if (auto* hand = findShown("hand")) {
      base::Point tip = hand->toStage({0, 0});
      act = fmt::format("tap {} {}", tip.x, tip.y);
    }
    // If the game offers a purchase instead, he can't pay for this line, and the offer is
    // declined.
    if (!play.run(act + "\nwait 900\nif name:purchase tap name:btnNo\nwait 600")) return false;
    // Closing a notice or following the hand was no attempt to buy, so it counts neither as bought
    // nor as refused.
    if (!act.ends_with("Upgrade")) continue;
    bool bought = findShown("techUpgradeRes");
    if (bought) play.wait(3600), refused = 0;
    // Refusals 1 and 2 move on to the next line. The third, like a purchase, changes the tab: 3 %
    // 3 is 0. From here on `act` holds the name of a button, no longer a command.
    if (!bought && ++refused % kLines) act = "arrowRight";
    else tab ^= 1, act = kTabs[tab];
    // A button that isn't shown is passed over without failing; the refusals counted above still
    // bring the loop to its end.
    if (findShown(act) && !play.run("tap name:" + act + "\nwait 1200")) return false;
  }
  return true;
}

bool act(Play& play, const std::string& name) {
  auto activity = std::ranges::find(kActivities, name, [](const Activity& one) { return std::string(one.name); });
  // An unknown name is a mistake in the command or in kDays, not a failure of the game, so it
  // throws instead of returning false.
  if (activity == std::end(kActivities)) throw std::runtime_error("nobody does " + name);
  // An activity has succeeded only if he also finds the way home, since the next one starts on the
  // menu's first page.
  if (play.run(activity->way) && goHome(play)) return true;
  // Keeps the state of the screen for whoever looks into the failure; whether this run succeeds
  // doesn't matter.
  play.run("shot failed-" + name + ".png\ntree");
  return false;
}

// --- a night ---

using platform::Files;

const fs::path& home() {  // of the first device, and of the service
  // Set once, at the first call, and kept when `Files::setFolders` later moves the storage. The
  // first call therefore has to come before the first such move; in `passNight` the new folder's
  // own path is built from it, which sees to that.
  static const fs::path folder = *Files::path(Files::Place::Storage, ".");
  return folder;
}

// What is kept of a player. Without an account that is all on the device.
using Records = std::map<int, Value>;
Records held() {
  Records records;
  for (const auto& row : profile::PlayerInitData::records()) records[row.key] = Player::record(row.key);
  return records;
}

Records keptByService() {
  service::Database data(home() / "service.db");
  Records records;
  for (const Value& row : data.rows("select key, value from record").items()) {
    // Values are stored as JSON text. One that can't be parsed is kept as it stands, so that it
    // shows up in the comparison.
    Value value = platform::parseJson(row.at(1).text()).value_or(row.at(1));
    records[int(row.at(0).integer())] = value;
  }
  return records;
}

bool isFirst(int key, const Value& value) {
  // Compares the written JSON of the value with that of the record's initial one.
  return platform::writeJson(value) == platform::writeJson(profile::PlayerInitData::record(key).initial(true));
}

// Goes through the player's own records only; what the service holds beyond them isn't looked at.
// It doesn't stop at the first difference, so the log shows all of them.
bool isSame(const Records& own, const Records& kept, const char* where) {
  bool same = true;
  for (const auto& [key, value] : own) {
    auto text = [](const Value& record) { return platform::writeJson(record).value_or("?"); };
    auto found = kept.find(key);  // what has never changed isn't there
    // A record missing from the service is accepted only if it still has its first value or is the
    // one for today's share. A record that is there has to match in any case.
    if (found == kept.end() && (key == Player::STORAGE_KEY_TYPE_TODAY_SHARE || isFirst(key, value))) continue;
    std::string mine = text(value), other = found == kept.end() ? "nothing" : text(found->second);
    if (mine == other) continue;
    base::log("record {}: he has {}, {} {}", key, mine, where, other);
    same = false;
  }
  return same;
}

// Takes the size from the current stage, so it has to be called before the program is closed.
platform::App::Options window() {
  using platform::NativeStage;
  return {.width = int(NativeStage::width()), .height = int(NativeStage::height()), .visible = false};
}

void edit(const fs::path& file, const std::string& key, const std::string& value) {
  std::ifstream in(file);
  // The whole text is read before the same file is opened for writing, which empties it. Only what
  // stands between the first pair of tags is replaced, so the key has to be in the file: <A>1</A>
  // with "2" becomes <A>2</A>.
  std::string text((std::istreambuf_iterator<char>(in)), {}), start = "<" + key + ">", end = "</" + key + ">";
  std::size_t from = text.find(start) + start.size();
  std::ofstream(file) << text.replace(from, text.find(end) - from, value);
}

// The same program by another version, whose operator has newer help pages on his server.
class NewProgram {
 public:
  // The members, among them the web server, exist before this body runs, so its port is already
  // known when the addresses are written into the configuration.
  explicit NewProgram(int version) : folder_(home() / fmt::format("program-{}", version)) {
    fs::path old = *Files::path(Files::Place::Installation, ".");
    fs::create_directories(folder_);
    // Links save copying the whole installation. They point to the canonical files, because the
    // old folder may itself consist of links if it belongs to an earlier `NewProgram`. "config" is
    // left out and copied below, since an edit through a link would change the original.
    for (auto& entry : fs::directory_iterator(old))
      if (fs::path name = entry.path().filename(); name != "config") fs::create_symlink(fs::canonical(entry), folder_ / name);
    fs::copy(old / "config", folder_ / "config");
    // Version 2 becomes "1.2.0", higher than that of the program before it.
    edit(folder_ / "config/version.xml", "GAME_VERSION", fmt::format("1.{}.0", version));
    serve(old, version);
    std::string address = fmt::format("http://127.0.0.1:{}/packs/", web_.port());
    for (const char* key : {"HELP_RESOURCE_PACK_URL", "LANGUAGE_PACK_URL"})
      edit(folder_ / "config/dynamic.xml", key, address);
  }
  void turn() { web_.turn(0); }
  const fs::path& folder() const { return folder_; }

 private:
  void serve(const fs::path& old, int version) {
    fs::create_directories(packs_);
    // Names inside the archive are relative to `root`, which decides whether the content's own
    // folder is part of them.
    auto put = [&](const std::string& name, const fs::path& content, const fs::path& root) {
      std::vector<std::pair<std::string, std::string>> files;
      // Follows links to folders, as an installation made by this class has them at its top level.
      for (auto& entry : fs::recursive_directory_iterator(content, fs::directory_options::follow_directory_symlink)) {
        std::ifstream in(entry.path(), std::ios::binary);
        if (entry.is_regular_file())
          files.emplace_back(
              entry.path().lexically_relative(root).string(), std::string((std::istreambuf_iterator<char>(in)), {}));
      }
      std::ofstream(packs_ / (name + ".zip"), std::ios::binary) << base::asText(zipOf(files));
      // Holds a plain text with the version instead of a digest, so it differs from one version to
      // the next.
      std::ofstream(packs_ / (name + ".zip.md5")) << "pack of version " << version;
    };
    for (const char* code : {"en", "cn", "kr"}) {
      std::string help = fmt::format("help_desktop_{}", code), texts = fmt::format("language_{}_desktop", code);
      // With itself as the root, the help's files stand at the top of the archive. The texts on
      // the next line keep their folder's name in front, as their root is the installation.
      put(help, old / "help" / help, old / "help" / help);
      put(texts, old / texts, old);
    }
  }

  // The order of these members matters: `web_` is given `packs_` and `service_`, so both have to
  // be built before it and outlive it.
  const fs::path folder_, packs_ = home() / "packs";
  service::Service service_{{}};
  service::Web web_{service_, {.packs = packs_}};
};
// Lives beyond `passNight`, as the game goes on asking this server for packs during the following
// days.
std::unique_ptr<NewProgram> program;

bool passNight(Play& play, Night night) {
  // 16 hours in milliseconds, 57,600,000, between an evening and the next morning.
  constexpr double kNight = 16 * 3600 * 1000.;
  using platform::App;
  // Taken before the program is minimised, so the comparison below shows whether all he had by
  // then has reached the service. The wait leaves time for sending.
  Records evening = held();
  if (!play.run("minimise\nwait 3000")) return false;
  // Without an account there is nothing to compare, since the service has no records of him.
  if (Player::isOnlineUser && !isSame(evening, keptByService(), "the service")) return false;
  if (night == Night::Asleep) {
    platform::Clock::step(kNight);
    return play.run("restore\nwait 2000");
  }
  // The size is read while the stage still exists; the same options open the program again below.
  auto opened = window();
  App::restore();
  App::close();
  platform::Clock::step(kNight);
  // Count over the whole run, so that each new device gets an empty folder of its own: device-1,
  // then device-2.
  static int devices = 0, versions = 0;
  if (night == Night::NewDevice)
    Files::setFolders(
        *Files::path(Files::Place::Installation, "."),
        home() / fmt::format("device-{}", ++devices));
  if (night == Night::NewProgram) {
    program = std::make_unique<NewProgram>(++versions);
    // The storage stays where it is, so the new program finds what the old one left on the device.
    Files::setFolders(program->folder(), *Files::path(Files::Place::Storage, "."));
  }
  App::open(opened);
  // Lets the server answer from within the game's frames. The callback goes through the global
  // pointer, so it also serves a program that has replaced this one.
  if (program) App::frame().add({base::Scope::program(), [] { program->turn(); }});
  // Leads to the title screen; `goHome` in the command "days" then logs him in.
  shell::Entry::start();
  return true;
}

drive::Command days("days", [](Play& play, const Words& words) {
  // The first word is the number of days and has to be given. A second one, such as "en", asks for
  // pictures and begins their names.
  for (int day = 0; day < std::stoi(words.at(0)); ++day) {
    const Day& plan = kDays[std::size_t(day) % std::size(kDays)];
    std::istringstream names(plan.does);
    for (std::string name; names >> name;)
      if (!act(play, name)) return false;
    auto [stage, level] = Progress::getNewestStageIndex(Progress::levelInfos());
    base::log(
        "day {}: at {}-{} with {} stars; {} gold, {} diamonds, {} gifts, research {}", day + 1, stage + 1, level + 1,
        Progress::getTotalBottleStar(Progress::levelInfos()), Player::gold(), Player::diamond(), Player::gifts(),
        *platform::writeJson(Progress::techInfos()));
    // `day` counts from 0, so days 0, 9, 19 and 29 give the pictures en1, en10, en20 and en30.
    if (words.size() > 1 && (day == 0 || day % 10 == 9) && !play.run(fmt::format("look {}{}", words[1], day + 1)))
      return false;
    if (!passNight(play, plan.then) || !goHome(play)) return play.run("shot lost-morning.png\ntree") && false;
  }
  return true;
});

// Somebody signs up with his invitation.
drive::Command befriend("befriend", [](Play& play, const Words&) {
  // Gives each friend a name of his own, friend1, friend2 and so on, within one run of the
  // program.
  static int friends = 0;
  auto client = base::make<online::Client>(online::Client::gameLine());
  std::string name = fmt::format("friend{}", ++friends);
  client->registerAccount(name, "secret", "", name, Player::onlineUserData->inviteCode(), {});
  // The client is local, so it has to stay until the service has had time to answer. The player
  // needs an account, as the invitation's code comes from his online data.
  play.wait(2000);
  return true;
});

drive::Command unpack("unpack", [](Play& play, const Words&) {
  // The number of gifts is read once, and each of them gets one tap, whatever the count does
  // meanwhile.
  for (int left = Player::gifts(); left > 0; --left)
    if (!play.run("tap name:BtnOpenGift_Zi\nwait 900")) return false;
  return true;
});

// Once the challenge has opened.
drive::Command run("run", [](Play& play, const Words&) {
  // If the challenge isn't on the screen, there is nothing to play, and that is no failure.
  if (!findShown("FormVSRank")) return true;
  if (!play.run("tap name:BtnStartGame\nwait 1200\ntap name:BtnStartGame\nwait 1500")) return false;
  // The question is left open; `goHome` declines it afterwards.
  if (findShown("btnNo")) return true;  // no heart left
  return play.run(
      "until name:GemScene 20000\nuntil name:formStageStart 9000\nwait 900\nfight 400\n"
      "until name:formChallengeResault 20000\nwait 3500\ntap name:winOneMore\nuntil name:FormVSRank 20000\nwait 3000");
});

drive::Command doing("do", [](Play& play, const Words& words) {
  // Stops at the first activity that fails; the rest aren't tried.
  return std::ranges::all_of(words, [&](const std::string& name) { return act(play, name); });
});
drive::Command maybe("if", [](Play& play, const Words& words) {
  // Cuts off the five characters of "name:", so the condition has to be written with them:
  // "name:btnYes" looks for "btnYes". If that isn't shown, the command is skipped and counts as
  // done.
  return !findShown(words.at(0).substr(5)) || play.run(joined(words, 1));
});
drive::Command each("each", tapEach);
drive::Command spend("spend", research);
drive::Command enter("enter", [](Play& play, const Words&) {
  // Takes the newest open stage, but none beyond index 2.
  int stage = std::min(2, Progress::getStageOpenIndex());
  return play.run(fmt::format("tap name:stage-{}\nwait 2500", stage));
});
drive::Command look("look", [](Play& play, const Words& words) {
  // Each way starts from the menu's first page, so "home" follows every picture. With "en10" the
  // shop's picture is "en10-shop.png".
  for (auto [name, way] : kPages)
    if (!play.run(fmt::format("{}\nshot {}-{}.png\nhome", way, words.at(0), name))) return false;
  return true;
});
drive::Command speaking("speak", [](Play& play, const Words& words) {
  // Kept for the rest of the run: `comeIn` uses it to set the language again on a new device.
  language = words.at(0);
  return speak(play);
});
drive::Command wayHome("home", [](Play& play, const Words&) { return goHome(play); });

}  // namespace
