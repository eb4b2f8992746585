/*
 * Starts the game service, or runs a single command on its data. The arguments are read first,
 * through a table of functions that fill in options and web or store a task. If there is a task,
 * it runs and the program ends. Otherwise the tables are checked, the fake network is set up if
 * wanted, and the lock, the service and the server are created in this order, each for the next.
 * The loop then runs until a signal sets isStopping. An exception from any of these steps is
 * logged, and the exit code is 1.
 */
#include <fmt/ranges.h>
#include <sys/resource.h>
#include <sys/stat.h>

#include <charconv>
#include <csignal>
#include <cstdio>
#include <cstdlib>

#include "base/Log.h"
#include "base/LogTimes.h"
#include "base/Random.h"
#include "engine/texts/Languages.h"
#include "service/Operator.h"
#include "service/Web.h"

namespace {

// This is a format string: the braces after --language are replaced by the list of codes. Any
// other brace added to the text must be doubled.
constexpr const char* kHelp =
    R"(The game service. It can be stopped or killed at any moment: everything that it has confirmed is saved.

  --data FILE       the file with all data; default: ~/.local/share/velbrook-service/service.db
  --port NUMBER     default: 8765; 0 chooses a free port
  --everywhere      accepts connections from other machines. Passwords aren't encrypted on the way, so use this only
                    for a proxy that provides https
  --language CODE   one of {}; for letters that don't exist in the player's language
  --tables FOLDER   folder with letters.tsv (read again when it changes), items.tsv and residents.tsv; default:
                    content/data of this project, or the folder of the program
  --store-key KEY   public key of the device's app store, in Base64. Without it, purchases can't be confirmed
  --network "_END=ADDRESS ID ADDRESS"
                    lets users of a social network log in. Their account names end with _END. For an access_token,
                    the first address returns the user, and the second the application for which it was made, which
                    must be ID. If the user's ID isn't in the field "id", add its path to the first address:
                    ADDRESS#Profile.0.AccountId
  --try-network FILE
                    runs a fake social network on this machine, for testing, with users from FILE. Prints the lines
                    to add to content/data/config.tsv, so that the game finds it. Ignored with --everywhere
  --packs FOLDER    folder that "pack --serve" has written; games download its files from /packs/

With one of these options, the program does only this, and ends:

  --copy FILE       copies the data, also while the service is running
  --backup FOLDER   adds a folder that is named after the time, with a copy of the data, of the tables' folder and of
                    the key that games need. Keeps those of the last 14 days, and deletes older ones
  --restore FILE    replaces the data with a copy, while no service is running
  --create FOLDER   if there is no data, restores the newest backup in FOLDER, with the tables' folder. Without a
                    backup, the service begins without players
  --show NAME       shows the players with this account name, or whose nickname begins with it: what they own, their
                    scores and their payments. For a copy, add --data FILE
  --password NAME   sets a new password for a player who has forgotten the old one, and prints it
  --strike NAME     removes a player's scores from all rankings, and ignores new ones
  --pardon NAME     accepts new scores of this player again
)";

// A signal handler may write to this type, and volatile makes the main loop read it again each
// time.
volatile std::sig_atomic_t isStopping = 0;

std::filesystem::path dataFile() {
  const char* home = std::getenv("HOME");
  // Without HOME, the path starts at the current folder.
  return std::filesystem::path(home ? home : ".") / ".local/share/velbrook-service/service.db";
}

// Finds the tables relative to the program: in the project's folder content/data, or next to the program.
std::filesystem::path tablesFolder() {
  // This link leads to the running program's file, so the result doesn't depend on the current
  // folder.
  std::filesystem::path own = std::filesystem::read_symlink("/proc/self/exe").parent_path();
  std::filesystem::path projectTables = own / "../../content/data";
  // For a program in /p/build/bin, this gives /p/content/data. The path is shortened only after
  // the check, so messages show it without the dots.
  return std::filesystem::exists(projectTables / "letters.tsv") ? projectTables.lexically_normal() : own;
}

// Called before the data is locked and the port is opened, so a wrong folder ends the program
// early, with the name of the missing file.
void requireTables(const std::filesystem::path& folder) {
  for (const char* name : {"letters.tsv", "residents.tsv"})
    if (!std::filesystem::exists(folder / name))
      throw std::invalid_argument((folder / name).string() + " is missing; choose its folder with --tables");
}

std::uint16_t parsePort(std::string_view text) {
  std::uint16_t port = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), port);
  // A number such as 65536 doesn't fit the type and sets error, as do an empty text and a minus
  // sign. Comparing end rejects a text like "80x", of which only the beginning is a number.
  if (error != std::errc() || end != text.data() + text.size())
    throw std::invalid_argument("--port needs a number from 0 to 65535");
  return port;
}

std::string parseLanguage(const char* code) {
  if (texts::languageIndex(code) < 0)
    throw std::invalid_argument(fmt::format("--language needs one of: {}", fmt::join(texts::kLanguages, ", ")));
  return code;
}

void addNetwork(service::Accounts::Networks& networks, std::string_view text) {
  std::size_t end = text.find('=');
  // Without "=", end is npos, and the minimum makes substr begin at the end of the text, where it
  // returns nothing instead of throwing. For an empty text, size() - 1 wraps around and adding 1
  // gives 0, which is valid as well. So the next line can report each of these mistakes.
  auto parts = online::split(text.substr(std::min(end, text.size() - 1) + 1));
  if (end == text.npos || parts.size() != 3) throw std::invalid_argument("--network needs \"_END=ADDRESS ID ADDRESS\"");
  // For "_x=A 7 B", the key is "_x" and the parts are "A", "7" and "B". If the same ending is
  // given twice, the later one replaces the earlier one.
  networks[std::string(text.substr(0, end))] = {std::string(parts[0]), std::string(parts[1]), std::string(parts[2])};
}

// Creates the folder if it doesn't exist, since packs may be added later.
std::filesystem::path createFolder(const char* name) {
  std::filesystem::create_directories(name);
  return name;
}

// Each connection takes a file descriptor, and the usual soft limit is far below Web's
// maxConnections. A process may raise it up to the hard limit without special rights.
void raiseConnectionLimit() {
  rlimit files;
  getrlimit(RLIMIT_NOFILE, &files);
  files.rlim_cur = files.rlim_max;
  setrlimit(RLIMIT_NOFILE, &files);
}

}  // namespace

// The try block encloses the whole body, so the server, the service and the lock are already
// destroyed when the handler logs the error.
int main(int count, char** arguments) try {
  // The number of days on which an invited friend must have played before the player gets the award. With three days,
  // it isn't worth creating fake accounts.
  constexpr int kInviteAwardDays = 3;
  umask(077);  // other users of this machine can't read the data and its copies
  service::Service::Options options{.data = dataFile(), .tables = tablesFolder(), .inviteAwardDays = kInviteAwardDays};
  service::Web::Options web{.port = 8765};
  std::string networkUsers;
  std::function<void()> task;  // a command that runs instead of the service
  // Each function gets the argument that follows its option. Commands are only stored here, and
  // refer to options instead of copying it, so in "--show NAME --data FILE" the later --data still
  // counts. If there are several commands, the last one runs.
  const std::map<std::string, std::function<void(const char*)>> settings = {
      {"--data", [&](auto value) { options.data = value; }},
      {"--port", [&](auto value) { web.port = parsePort(value); }},
      {"--language", [&](auto value) { options.language = parseLanguage(value); }},
      {"--tables", [&](auto value) { options.tables = value; }},
      {"--store-key", [&](auto value) { options.storeKey = value; }},
      {"--network", [&](std::string_view value) { addNetwork(options.networks, value); }},
      {"--try-network", [&](auto value) { networkUsers = value; }},
      {"--packs", [&](auto value) { web.packs = createFolder(value); }},
      {"--copy", [&](auto value) { task = [=, &options] { service::copyData(options.data, value); }; }},
      {"--backup", [&](auto value) { task = [=, &options] { service::backUp(options.data, options.tables, value); }; }},
      {"--restore", [&](auto value) { task = [=, &options] { service::restoreData(value, options.data); }; }},
      {"--create",
       [&](auto value) { task = [=, &options] { service::createData(options.data, options.tables, value); }; }},
      {"--show",
       [&](auto value) {
         task = [=, &options] { std::fputs(service::describePlayers(options.data, value).c_str(), stdout); };
       }},
      {"--password",
       [&](auto value) { task = [=, &options] { std::puts(service::resetPassword(options.data, value).c_str()); }; }},
      {"--strike", [&](auto value) { task = [=, &options] { service::strike(options.data, value, true); }; }},
      {"--pardon", [&](auto value) { task = [=, &options] { service::strike(options.data, value, false); }; }}};
  for (int i = 1; i < count; ++i) {
    auto setting = settings.find(arguments[i]);
    std::string_view argument = arguments[i];
    if (argument == "--help") {
      fmt::print(kHelp, fmt::join(texts::kLanguages, ", "));
      return 0;
    } else if (argument == "--everywhere") {
      web.everywhere = true;
    } else if (setting == settings.end()) {
      throw std::invalid_argument(fmt::format("there is no option {}; --help lists them", argument));
    } else if (i + 1 == count) {
      throw std::invalid_argument(fmt::format("{} needs a value, see --help", argument));
    } else {
      // Advancing i skips the value, so it isn't read as an option itself, even if it begins with
      // dashes.
      setting->second(arguments[++i]);
    }
  }
  // Commands run before the lock below is created, so they have to do without it.
  if (task) {
    task();
    return 0;
  }
  requireTables(options.tables);
  raiseConnectionLimit();
  base::timestampLog();
  base::Random::seedRandomly();
  // The handler only sets the flag, and the loop looks at it after each runOnce(), which waits at
  // most 1000 ms by default.
  for (int signal : {SIGINT, SIGTERM}) std::signal(signal, [](int) { isStopping = 1; });

  // Must be declared before the server, which keeps a pointer to it: local variables are destroyed
  // in reverse order, so the network outlives the server.
  std::optional<service::FakeNetwork> network;
  if (!networkUsers.empty() && !web.everywhere) {
    // The addresses are built and printed before the server exists, and only the server could tell
    // which port was chosen for 0.
    if (!web.port) throw std::invalid_argument("--try-network needs a certain port, not --port 0");
    // The network's pages send the browser back to this address, where the game is listening.
    constexpr const char* kGameAddress = "http://127.0.0.1:8766";
    network.emplace(networkUsers, "http://127.0.0.1:" + std::to_string(web.port), kGameAddress);
    // Has to happen before the service is created from options. An entry from --network with the
    // same ending is kept.
    options.networks.merge(network->accountNetworks());
    web.network = &*network;
    for (auto& [key, value] : network->settings())
      std::printf("dynamic\t%s\t%s\tsetting\n", key.c_str(), value.c_str());
    std::fflush(stdout);  // so that the lines arrive even if stdout is a file
  }
  // Declared before the service and the server, so that it is destroyed after both.
  service::DataLock lock(options.data);
  service::Service service(options);
  service::Web server(service, web);
  // Asks the server instead of using web.port, which is still 0 if the system has chosen the port.
  lock.writePort(server.port());
  base::log("listening on port {}, data in {}", server.port(), options.data.string());
  while (!isStopping) server.runOnce();
  base::log("the service has stopped");
} catch (const std::exception& error) {
  base::log("{}", error.what());
  return 1;
}
