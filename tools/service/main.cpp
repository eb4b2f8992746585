// The game service. Everything that it keeps lies in one file, which it may be killed over at any moment.
//   service [--data FILE] [--port 8765] [--everywhere] [--language en|cn|kr]
// It is heard by this machine alone unless told otherwise: then a proxy before it speaks https.
#include <sys/resource.h>

#include <csignal>
#include <cstdlib>

#include "base/Log.h"
#include "service/Web.h"

namespace {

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
  int port = 8765;
  bool everywhere = false;
  for (int i = 1; i < count; ++i) {
    std::string word = arguments[i];
    auto next = [&] { return i + 1 < count ? arguments[++i] : throw std::invalid_argument(word + " needs a value"); };
    if (word == "--data")
      options.data = next();
    else if (word == "--port")
      port = std::stoi(next());
    else if (word == "--language")
      options.language = next();
    else if (word == "--everywhere")
      everywhere = true;
    else
      throw std::invalid_argument("unknown option " + word);
  }
  if (options.data.has_parent_path()) std::filesystem::create_directories(options.data.parent_path());
  raiseLimit();
  for (int signal : {SIGINT, SIGTERM}) std::signal(signal, [](int) { ended = 1; });

  service::Service service(options);
  service::Web web(service, std::uint16_t(port), everywhere);
  base::log("listening on port {}, data in {}", port, options.data.string());
  while (!ended) web.turn();
} catch (const std::exception& error) {
  base::log("{}", error.what());
  return 1;
}
