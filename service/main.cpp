#include <sys/resource.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>

#include "base/Log.h"
#include "service/Web.h"

namespace {

constexpr const char* kHelp = R"(The game service. It may be killed at any moment: what it has confirmed is safe.

  --data FILE       what it keeps; by default ~/.local/share/velbrook-service/service.db
  --port NUMBER     8765
  --everywhere      heard by other machines, too. Passwords come in the clear: only for a proxy that speaks https
  --language CODE   en, cn or kr: of letters that are not written in a player's own
  --tables FOLDER   with letters.tsv, read again when it changes, and residents.tsv; by default content/data
  --store-key KEY   the device store's public key, in Base64. Without it no purchase can be confirmed
  --network _END=ADDRESS  accounts whose names end so belong to a network, which tells there whose an access_token is
  --try-network FILE  plays a small network with the names in it, on this machine alone; it says how the game finds it
  --packs FOLDER    what "pack --serve" has written, for games to download below /packs/
)";

volatile std::sig_atomic_t ended = 0;

std::filesystem::path dataFile() {
  const char* home = std::getenv("HOME");
  return std::filesystem::path(home ? home : ".") / ".local/share/velbrook-service/service.db";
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
  service::Service::Options options{.data = dataFile()};
  service::Web::Options web{.port = 8765};
  std::string people;
  const std::map<std::string, std::function<void(const char*)>> settings = {
      {"--data", [&](auto value) { options.data = value; }},
      {"--port", [&](auto value) { web.port = std::uint16_t(std::stoi(value)); }},
      {"--language", [&](auto value) { options.language = value; }},
      {"--tables", [&](auto value) { options.tables = value; }},
      {"--store-key", [&](auto value) { options.storeKey = value; }},
      {"--network",
       [&](std::string value) {
         options.networks[value.substr(0, value.find('='))] = value.substr(value.find('=') + 1);
       }},
      {"--try-network", [&](auto value) { people = value; }},
      {"--packs", [&](auto value) { web.packs = value; }}};
  for (int i = 1; i < count; ++i) {
    auto setting = settings.find(arguments[i]);
    if (setting != settings.end() && i + 1 < count) {
      setting->second(arguments[++i]);
    } else if (std::string_view(arguments[i]) == "--everywhere") {
      web.everywhere = true;
    } else {
      std::fputs(kHelp, stdout);
      return std::string_view(arguments[i]) != "--help";
    }
  }
  raiseLimit();
  for (int signal : {SIGINT, SIGTERM}) std::signal(signal, [](int) { ended = 1; });

  std::optional<service::SmallNetwork> network;
  if (!people.empty() && !web.everywhere) {
    network.emplace(people, "http://127.0.0.1:" + std::to_string(web.port), "http://127.0.0.1:8766");
    options.networks["_google"] = network->whose();
    web.network = &*network;
    for (auto& [key, value] : network->settings()) base::log("for config.tsv: dynamic\t{}\t{}\tsetting", key, value);
  }
  service::Service service(options);
  service::Web net(service, web);
  base::log("listening on port {}, data in {}", net.port(), options.data.string());
  while (!ended) net.turn();
} catch (const std::exception& error) {
  base::log("{}", error.what());
  return 1;
}
