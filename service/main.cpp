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

constexpr const char* kHelp = R"(The game service. It may be killed at any moment: what it has confirmed is safe.

  --data FILE       what it keeps; by default ~/.local/share/velbrook-service/service.db
  --port NUMBER     by default 8765; 0 is any that is free
  --everywhere      heard by other machines, too. Passwords come in the clear: only for a proxy that speaks https
  --language CODE   of letters that are not written in a player's own: {}
  --tables FOLDER   with letters.tsv, read again when it changes, items.tsv and residents.tsv; by default beside the
                    program
  --store-key KEY   the device store's public key, in Base64. Without it no purchase can be confirmed
  --network "_END=ADDRESS ID ADDRESS"  accounts whose names end so belong to a network. It tells at the first address
                    whose an access_token is, and at the second for which program it was made: the game has this ID.
                    Where the first holds the player's, if that isn't "id", stands behind it: ADDRESS#Profile.0.AccountId
  --try-network FILE  plays a small network with the names in it, on this machine alone; it prints
                    the lines by which the game finds it, for the end of content/data/config.tsv
  --packs FOLDER    what "pack --serve" has written, for games to download below /packs/

These do one thing with the data, and end:

  --copy FILE       writes a copy, also while the service runs
  --restore FILE    brings a copy back, while no service runs
  --show NAME       who has this name, or is seen under one that begins so, what he owns and has scored; of a copy, too
  --password NAME   gives a player who has forgotten his a new one, and prints it
  --strike NAME     takes a player's scores off all boards for good; --pardon NAME lets new ones count again
)";

volatile std::sig_atomic_t ended = 0;

std::filesystem::path dataFile() {
  const char* home = std::getenv("HOME");
  return std::filesystem::path(home ? home : ".") / ".local/share/velbrook-service/service.db";
}

// Where the program is started from plays no part: it may lie in the project, or with its tables in a folder.
std::filesystem::path tablesFolder() {
  std::filesystem::path own = std::filesystem::read_symlink("/proc/self/exe").parent_path();
  std::filesystem::path built = own / "../../content/data";
  return std::filesystem::exists(built / "letters.tsv") ? built.lexically_normal() : own;
}

void requireTables(const std::filesystem::path& folder) {
  for (const char* name : {"letters.tsv", "residents.tsv"})
    if (!std::filesystem::exists(folder / name))
      throw std::invalid_argument((folder / name).string() + " is missing; --tables names another folder");
}

std::uint16_t portNamed(std::string_view text) {
  std::uint16_t port = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), port);
  if (error != std::errc() || end != text.data() + text.size())
    throw std::invalid_argument("--port wants a number from 0 to 65535");
  return port;
}

std::string languageNamed(const char* code) {
  if (texts::languageNamed(code) < 0)
    throw std::invalid_argument(fmt::format("--language knows {}", fmt::join(texts::kLanguages, ", ")));
  return code;
}

void addNetwork(service::Accounts::Networks& networks, std::string_view text) {
  std::size_t end = text.find('=');
  auto parts = online::words(text.substr(std::min(end, text.size() - 1) + 1));
  if (end == text.npos || parts.size() != 3) throw std::invalid_argument("--network wants \"_END=ADDRESS ID ADDRESS\"");
  networks[std::string(text.substr(0, end))] = {std::string(parts[0]), std::string(parts[1]), std::string(parts[2])};
}

// It may still be empty: packs come later, if at all.
std::filesystem::path folderNamed(const char* name) {
  std::filesystem::create_directories(name);
  return name;
}

// As many connections as the system lets us have.
void raiseLimit() {
  rlimit files;
  getrlimit(RLIMIT_NOFILE, &files);
  files.rlim_cur = files.rlim_max;
  setrlimit(RLIMIT_NOFILE, &files);
}

}  // namespace

int main(int count, char** arguments) try {
  constexpr int kFriendsDays = 3;  // nobody makes up friends by the dozen for that long
  umask(077);                      // nobody else on this machine reads the data and their copies
  service::Service::Options options{.data = dataFile(), .tables = tablesFolder(), .friendsDays = kFriendsDays};
  service::Web::Options web{.port = 8765};
  std::string people;
  std::function<void()> task;  // a command that runs instead of the service
  const std::map<std::string, std::function<void(const char*)>> settings = {
      {"--data", [&](auto value) { options.data = value; }},
      {"--port", [&](auto value) { web.port = portNamed(value); }},
      {"--language", [&](auto value) { options.language = languageNamed(value); }},
      {"--tables", [&](auto value) { options.tables = value; }},
      {"--store-key", [&](auto value) { options.storeKey = value; }},
      {"--network", [&](std::string_view value) { addNetwork(options.networks, value); }},
      {"--try-network", [&](auto value) { people = value; }},
      {"--packs", [&](auto value) { web.packs = folderNamed(value); }},
      {"--copy", [&](auto value) { task = [=, &options] { service::copyData(options.data, value); }; }},
      {"--restore", [&](auto value) { task = [=, &options] { service::restoreData(value, options.data); }; }},
      {"--show",
       [&](auto value) {
         task = [=, &options] { std::fputs(service::playersNamed(options.data, value).c_str(), stdout); };
       }},
      {"--password",
       [&](auto value) { task = [=, &options] { std::puts(service::newPassword(options.data, value).c_str()); }; }},
      {"--strike", [&](auto value) { task = [=, &options] { service::strike(options.data, value, true); }; }},
      {"--pardon", [&](auto value) { task = [=, &options] { service::strike(options.data, value, false); }; }}};
  for (int i = 1; i < count; ++i) {
    auto setting = settings.find(arguments[i]);
    std::string_view word = arguments[i];
    if (word == "--help") {
      fmt::print(kHelp, fmt::join(texts::kLanguages, ", "));
      return 0;
    } else if (word == "--everywhere") {
      web.everywhere = true;
    } else if (setting == settings.end()) {
      throw std::invalid_argument(fmt::format("{} is no option; --help tells them all", word));
    } else if (i + 1 == count) {
      throw std::invalid_argument(fmt::format("{} wants a value; --help tells which", word));
    } else {
      setting->second(arguments[++i]);
    }
  }
  if (task) {
    task();
    return 0;
  }
  requireTables(options.tables);
  raiseLimit();
  base::logTimes();
  base::Random::shuffle();
  for (int signal : {SIGINT, SIGTERM}) std::signal(signal, [](int) { ended = 1; });

  std::optional<service::SmallNetwork> network;
  if (!people.empty() && !web.everywhere) {
    if (!web.port) throw std::invalid_argument("--try-network and --port 0 don't go together");
    network.emplace(people, "http://127.0.0.1:" + std::to_string(web.port), "http://127.0.0.1:8766");
    options.networks.merge(network->whose());
    web.network = &*network;
    for (auto& [key, value] : network->settings())
      std::printf("dynamic\t%s\t%s\tsetting\n", key.c_str(), value.c_str());
    std::fflush(stdout);  // it may go into a file
  }
  service::Held held(options.data);
  service::Service service(options);
  service::Web net(service, web);
  held.hearsOn(net.port());
  base::log("listening on port {}, data in {}", net.port(), options.data.string());
  while (!ended) net.turn();
  base::log("ended");
} catch (const std::exception& error) {
  base::log("{}", error.what());
  return 1;
}
