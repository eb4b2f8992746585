#pragma once
// Runs the game service in a process of its own, which tests can kill, with players who reach it over real sockets.
#include <fmt/format.h>
#include <netinet/in.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

#include "base/Random.h"
#include "engine/config/ConfigDynamic.h"
#include "platform/loop/Loop.h"
#include "platform/time/Clock.h"
#include "rules/online/Client.h"

// The service's port is below the range from which the system picks ports for connections. It depends on the process
// ID, since several test programs may run at the same time.
inline const auto kPort = std::uint16_t(20000 + getpid() % 10000);

struct Process {
  // Starts the service as `./run` does, and lets all clients use it. The folder for packs doesn't exist yet.
  explicit Process(const std::filesystem::path& data)
      : id(start(data, {"--port", std::to_string(kPort), "--packs", data.string() + ".packs"})) {
    config::ConfigDynamic::GAME_SERVICE_URL = fmt::format("http://127.0.0.1:{}", kPort);
    while (!isListening()) {
      if (waitpid(id, nullptr, WNOHANG)) throw std::runtime_error("the service has ended by itself");
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  }
  ~Process() {
    kill(id, SIGKILL);
    waitpid(id, nullptr, 0);
  }
  Process(const Process&) = delete;

  static pid_t start(const std::filesystem::path& data, std::vector<std::string> options) {
    options.insert(options.begin(), {"service", "--data", data});
    std::vector<char*> arguments;
    for (std::string& option : options) arguments.push_back(option.data());
    arguments.push_back(nullptr);
    pid_t id = fork();
    if (id) return id;
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    close_range(3, ~0u, 0);
    auto program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("service");
    execv(program.c_str(), arguments.data());
    std::abort();
  }

  static bool isListening() {
    sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(kPort), .sin_addr = {htonl(INADDR_LOOPBACK)}};
    int peer = socket(AF_INET, SOCK_STREAM, 0);
    bool isConnected = !connect(peer, reinterpret_cast<sockaddr*>(&address), sizeof address);
    close(peer);
    return isConnected;
  }
  pid_t id;
};

// Delivers what has arrived, then sleeps briefly: the service needs real time, even if the game's clock is stepped.
inline void deliverAndSleep() {
  if (platform::Clock::steppedByHand()) platform::Clock::step(1);
  platform::Loop::deliver();
  std::this_thread::sleep_for(std::chrono::microseconds(200));
}

inline std::vector<base::Ref<online::Client>> registerPlayers(int count) {
  constexpr int kMaxPending = 50;  // registrations at the same time; each takes the service tens of ms
  std::vector<base::Ref<online::Client>> players;
  int registered = 0;
  while (registered < count) {
    while (int(players.size()) < std::min(count, registered + kMaxPending)) {
      players.push_back(base::make<online::Client>(&online::Client::sendByHttp));
      players.back()->requestConfig(1 << 30, 5, 1000);
      players.back()->registerAccount(
          fmt::format("player{}", players.size()), "secret", "", "", "",
          {base::Scope::program(), [&](int code, const base::Value&) {
             if (code != 1) std::abort();
             ++registered;
           }});
    }
    deliverAndSleep();
  }
  return players;
}

// Kills and restarts the service several times, while twenty players save one batch of two records after another.
struct Kills {
  // `confirmed`: about the number of confirmed batches; those that a kill has interrupted may be included. `lost`: how
  // often a player's last confirmed batch was missing after a restart, or a batch was only half saved.
  int confirmed = 0, lost = 0;

  Kills(int kills, const std::filesystem::path& data) : service(std::make_unique<Process>(data)) {
    for (auto& client : registerPlayers(20)) players.push_back({client});
    for (int i = 0; i < kills; ++i) {
      for (Saver& one : players) save(one);
      for (int iterations = 20 + int(base::Random::main().below(500)); iterations > 0; --iterations) deliverAndSleep();
      service = nullptr;
      // Delivers the answers that were sent before the kill.
      for (int iterations = 0; iterations < 20; ++iterations) deliverAndSleep();
      service = std::make_unique<Process>(data);
      for (Saver& one : players) check(one);
      while (checked < players.size()) deliverAndSleep();
      checked = 0;
    }
    for (const Saver& one : players) confirmed += one.confirmed;
  }

 private:
  struct Saver {
    base::Ref<online::Client> client;
    int sent = 0, confirmed = 0;
  };
  void save(Saver& one) {
    int number = ++one.sent;
    one.client->saveDataList(
        base::Value::record({{"0", std::to_string(number)}, {"1", std::to_string(number)}}),
        {scope, [this, &one, number](int code, const base::Value&) {
           if (code != 1) return;
           one.confirmed = number;
           save(one);
         }});
  }
  void check(Saver& one) {
    // Copies the number, since an upload that the kill has interrupted may be resent, and then be confirmed before this
    // request is answered.
    auto loaded = [this, confirmed = one.confirmed](int code, const base::Value& reply) {
      ++checked;
      const base::Value rows = reply["data_list"];
      lost += code != 1 || rows.at(0).at(1).integer() < confirmed || rows.at(0).at(1) != rows.at(1).at(1);
    };
    one.client->loadData("0,1", {scope, loaded});
  }

  std::unique_ptr<Process> service;
  std::vector<Saver> players;
  std::size_t checked = 0;
  base::Scope scope;
};
