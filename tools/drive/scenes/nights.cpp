// Commands that let days pass. Their first argument says what happens to the game meanwhile, as `passNight` explains.
//
//   night closed     goes on in the menu, at the same time on the next day. It fails if the service doesn't have the
//                    same records as the game, or if a guest has lost something
//   away closed 60   lets this many days pass, and stays on the first screen
#include <fstream>

#include "Archives.h"
#include "base/Log.h"
#include "drive/ScriptRunner.h"
#include "drive/Setup.h"
#include "engine/core/GameEnds.h"
#include "engine/texts/Languages.h"
#include "game/shell/Entry.h"
#include "platform/app/App.h"
#include "platform/data/Json.h"
#include "platform/display/DisplayObject.h"
#include "platform/files/Files.h"
#include "platform/time/Clock.h"
#include "rules/profile/Player.h"
#include "rules/profile/PlayerInitData.h"
#include "service/Database.h"
#include "service/Web.h"
#include "sim/Numbers.h"

namespace {

using base::Value, drive::ScriptRunner, profile::Player;
namespace fs = std::filesystem;

using platform::Files;

const fs::path& home() {  // data folder of the first device, which also holds the service's data
  static const fs::path folder = *Files::path(Files::Place::Storage, ".");
  return folder;
}

// The records of a profile, by their keys.
using Records = std::map<int, Value>;
Records currentRecords() {
  Records records;
  for (const auto& row : profile::PlayerInitData::records()) records[row.key] = Player::record(row.key);
  return records;
}

Records storedRecords() {
  service::Database data(home() / "service.db");
  Records records;
  for (const Value& row : data.rows("select key, value from record").items()) {
    Value value = platform::parseJson(row.at(1).text()).value_or(row.at(1));
    records[int(row.at(0).integer())] = value;
  }
  return records;
}

bool isInitial(int key, const Value& value) {
  return platform::writeJson(value) == platform::writeJson(profile::PlayerInitData::record(key).initial(true));
}

bool isSame(const Records& own, const Records& kept, const char* where) {
  bool same = true;
  for (const auto& [key, value] : own) {
    auto text = [](const Value& record) { return platform::writeJson(record).value_or("?"); };
    auto found = kept.find(key);  // a record that has never changed isn't stored
    if (found == kept.end() && (key == Player::STORAGE_KEY_TYPE_TODAY_SHARE || isInitial(key, value))) continue;
    std::string mine = text(value), other = found == kept.end() ? "nothing" : text(found->second);
    if (mine == other) continue;
    base::log("record {}: {} in the evening, but {} {}", key, mine, where, other);
    same = false;
  }
  return same;
}

platform::App::Options window() {
  using platform::NativeStage;
  return {.width = int(NativeStage::width()), .height = int(NativeStage::height()), .visible = false};
}

void edit(const fs::path& file, const std::string& key, const std::string& value) {
  std::ifstream in(file);
  std::string text((std::istreambuf_iterator<char>(in)), {}), start = "<" + key + ">", end = "</" + key + ">";
  std::size_t from = text.find(start) + start.size();
  std::ofstream(file) << text.replace(from, text.find(end) - from, value);
}

// An update of the game, with a server that offers new packs of texts and help pages.
class UpdatedGame {
 public:
  explicit UpdatedGame(int version) : folder_(home() / fmt::format("program-{}", version)) {
    fs::path old = *Files::path(Files::Place::Installation, ".");
    fs::create_directories(folder_);
    for (auto& entry : fs::directory_iterator(old))
      if (fs::path name = entry.path().filename(); name != "config")
        fs::create_symlink(fs::canonical(entry), folder_ / name);
    fs::copy(old / "config", folder_ / "config");
    edit(folder_ / "config/version.xml", "GAME_VERSION", fmt::format("1.{}.0", version));
    serve(old, version);
    std::string address = fmt::format("http://127.0.0.1:{}/packs/", web_.port());
    for (const char* key : {"HELP_RESOURCE_PACK_URL", "LANGUAGE_PACK_URL"})
      edit(folder_ / "config/dynamic.xml", key, address);
  }
  void runOnce() { web_.runOnce(0); }
  const fs::path& folder() const { return folder_; }

 private:
  void serve(const fs::path& old, int version) {
    fs::create_directories(packs_);
    auto put = [&](const std::string& name, const fs::path& content, const fs::path& root) {
      std::vector<std::pair<std::string, std::string>> files;
      for (auto& entry : fs::recursive_directory_iterator(content, fs::directory_options::follow_directory_symlink)) {
        std::ifstream in(entry.path(), std::ios::binary);
        if (entry.is_regular_file())
          files.emplace_back(
              entry.path().lexically_relative(root).string(), std::string((std::istreambuf_iterator<char>(in)), {}));
      }
      std::ofstream(packs_ / (name + ".zip"), std::ios::binary) << base::asText(zipOf(files));
      std::ofstream(packs_ / (name + ".zip.md5")) << "pack of version " << version;
    };
    for (const char* code : texts::kLanguages) {
      std::string help = fmt::format("help_desktop_{}", code), texts = fmt::format("language_{}_desktop", code);
      put(help, old / "help" / help, old / "help" / help);
      put(texts, old / texts, old);
    }
  }

  const fs::path folder_, packs_ = home() / "packs";
  service::Service service_{{}};
  service::Web web_{service_, {.packs = packs_}};
};
std::unique_ptr<UpdatedGame> updatedGame;

// Lets the night pass. `how` says what happens to the game meanwhile:
// - "asleep": it stays open in the background
// - "closed": the player closes it, and starts it again
// - "device": the player closes it, and starts it on a new device. Guests stay on the same device
// - "program": the player closes it, and starts an updated version
bool passNight(ScriptRunner& runner, const std::string& how, int days = 1) {
  constexpr double kDay = 24 * 3600 * 1000.;
  static double lastEvening = platform::Clock::now();  // the player comes back at the same hour each evening
  double sleep = kDay * days - (platform::Clock::now() - lastEvening);
  lastEvening += kDay * days;
  using platform::App;
  bool isOnline = Player::isOnlineUser();
  Records evening = currentRecords();
  if (!runner.run("minimize\nwait 3000")) return false;
  if (isOnline && !isSame(evening, storedRecords(), "in the service")) return false;
  if (how == "asleep") {
    platform::Clock::step(sleep);
    return runner.run("restore\nwait 2000");
  }
  auto options = window();
  App::restore();
  auto server = std::move(updatedGame);  // keeps the server alive until the game has ended
  App::close();
  updatedGame = std::move(server);
  drive::restartService();  // `close` has dropped its timers, so it would neither answer nor end matches any more
  platform::Clock::step(sleep);
  static int devices = 0, versions = 0;
  if (how == "device" && isOnline)
    Files::setFolders(*Files::path(Files::Place::Installation, "."), home() / fmt::format("device-{}", ++devices));
  if (how == "program") {
    updatedGame = std::make_unique<UpdatedGame>(++versions);
    Files::setFolders(updatedGame->folder(), *Files::path(Files::Place::Storage, "."));
  }
  App::open(options);
  if (updatedGame) App::frame().add({base::Scope::program(), [] { updatedGame->runOnce(); }});
  core::atGameEnd([] { updatedGame = nullptr; });
  shell::Entry::start();
  return true;
}

// Whether the player still has everything. Only records that can't change overnight are compared.
bool hasKeptEverything(const Records& evening) {
  Records morning = currentRecords();
  constexpr int kComparedRecords[] = {
      Player::STORAGE_KEY_TYPE_GOLD,        Player::STORAGE_KEY_TYPE_GOLD + 100,       Player::STORAGE_KEY_TYPE_DIAMOND,
      Player::STORAGE_KEY_TYPE_ITEMINFOS,   Player::STORAGE_KEY_TYPE_LEVELINFOS + 100, Player::STORAGE_KEY_TYPE_GIFTS,
      Player::STORAGE_KEY_TYPE_ACHIEVEMENT, Player::STORAGE_KEY_TYPE_TECHINFOS + 100};
  for (int key : kComparedRecords)
    if (!isSame({{key, evening.at(key)}}, morning, "in the morning")) return false;
  return true;
}

drive::Command command("night", [](ScriptRunner& runner, const std::vector<std::string>& words) {
  Records evening = currentRecords();
  bool isGuest = !Player::isOnlineUser();
  return passNight(runner, words.at(0)) && runner.run("home") && (!isGuest || hasKeptEverything(evening));
});

drive::Command away("away", [](ScriptRunner& runner, const std::vector<std::string>& words) {
  return passNight(runner, words.at(0), sim::numberIn<int>(words.at(1)));
});

}  // namespace
