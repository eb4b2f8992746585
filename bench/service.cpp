// What the game service stands: 1,000 players signed in, 200 uploads a second, and forty battles whose players talk;
// then it is killed 200 times while records come in, and must have every one that it has confirmed. Over real sockets,
// the service in a process of its own. Fails when a limit is broken.
//   bench-service [kills]
#include <fmt/format.h>
#include <netinet/in.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <filesystem>
#include <thread>

#include "base/Random.h"
#include "platform/files/Request.h"
#include "platform/loop/Loop.h"
#include "platform/time/Clock.h"
#include "rules/online/Client.h"

namespace {

using base::Value, online::Client, platform::Clock;

constexpr double kMost = 50, kTurn = 1000 / 60.;  // ms, for 99 of 100
constexpr int kPlayers = 1000, kUploads = 200, kPairs = 40, kSeconds = 20;

constexpr std::uint16_t kPort = 18765;

// The service itself, which can be killed.
struct Process {
  explicit Process(const std::filesystem::path& data) : id(fork()) {
    if (!id) {
      prctl(PR_SET_PDEATHSIG, SIGKILL);
      close_range(3, ~0u, 0);
      auto program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("service");
      execl(program.c_str(), "service", "--data", data.c_str(), "--port", std::to_string(kPort).c_str(), nullptr);
      std::abort();
    }
    while (!answers()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  ~Process() {
    kill(id, SIGKILL);
    waitpid(id, nullptr, 0);
  }
  Process(const Process&) = delete;

  static bool answers() {
    sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(kPort), .sin_addr = {htonl(INADDR_LOOPBACK)}};
    int line = socket(AF_INET, SOCK_STREAM, 0);
    bool good = !connect(line, reinterpret_cast<sockaddr*>(&address), sizeof address);
    close(line);
    return good;
  }
  pid_t id;
};

void overTheNet(const online::Request& request, const online::Fields& fields, const Client::Answered& answered) {
  platform::Request::start(
      base::Scope::program(), fmt::format("http://127.0.0.1:{}{}", kPort, request.path),
      [=](const platform::Answer& answer) {
        answered(answer.good ? std::optional(std::string(base::asText(answer.body))) : std::nullopt);
      },
      {.fields = fields, .post = !(request.flags & online::Plain)});
}

void turn() {
  platform::Loop::deliver();
  std::this_thread::sleep_for(std::chrono::microseconds(200));
}

std::vector<base::Ref<Client>> signUp(int count) {
  constexpr int kAtOnce = 50;  // each costs the service tens of ms
  std::vector<base::Ref<Client>> players;
  int made = 0;
  while (made < count) {
    for (; int(players.size()) < std::min(count, made + kAtOnce);) {
      players.push_back(base::make<Client>(overTheNet));
      players.back()->requestConfig(1 << 30, 5, 1000);
      players.back()->registerAccount(
          fmt::format("player{}", players.size()), "secret", "", "", "",
          {base::Scope::program(), [&](int code, const Value&) {
             if (code != 1) std::abort();
             ++made;
           }});
    }
    turn();
  }
  return players;
}

// --- load ---

struct Times {
  std::vector<double> all;
  bool report(const char* what, double most) {
    std::ranges::sort(all);
    double worst = all[all.size() * 99 / 100];
    fmt::print(
        "{}: {} in {} s; half within {:.1f} ms, 99 of 100 within {:.1f}, all within {:.1f}\n", what, all.size(),
        kSeconds, all[all.size() / 2], worst, all.back());
    return worst <= most;
  }
};

// Says the time twice a second, as a battle does, and hears his opponent's.
struct Fighter {
  base::Ref<Client> client;
  Times& times;
  std::string seat = {};
  std::int64_t after = 0, said = 0;
  platform::RepeatingTimer talk{500};
  base::Scope scope = {};

  void begin() {
    client->ask(
        online::kRoomCreate, {"", "versus", "true", "{}"},
        {scope, [this](int, const Value& made) {
           client->ask(online::kRoomJoin, {made["room"], "{}"}, {scope, [this](int, const Value& joined) {
                                                                   seat = joined["seat"].text();
                                                                   listen();
                                                                   talk.fired().add({scope, [this] { say(); }});
                                                                   talk.start();
                                                                 }});
         }});
  }
  void say() {
    std::string message = fmt::format(R"([["t",[{},"{}"]]])", Clock::now(), std::string(700, 'x'));
    client->ask(online::kRoomSend, {seat, ++said, message}, {});
  }
  void listen() {
    client->ask(
        online::kRoomReceive, {seat, after}, {scope, [this](int code, const Value& reply) {
                                                for (const Value& message : reply["messages"].items()) {
                                                  after = message.at(0).integer();
                                                  if (message.at(1).text() == "t")
                                                    times.all.push_back(Clock::now() - message.at(2).at(0).real());
                                                }
                                                if (code > 0) listen();
                                              }});
  }
};

bool stand(const std::filesystem::path& data) {
  Process service(data);
  auto players = signUp(kPlayers);
  Times uploads, talks;
  std::vector<std::unique_ptr<Fighter>> fighters;
  for (int i = 0; i < kPairs * 2; ++i) {
    fighters.push_back(std::make_unique<Fighter>(players[std::size_t(i)], talks));
    fighters.back()->begin();
  }
  const std::string record(4000, '7');
  double start = Clock::now();
  for (int sent = 0; Clock::now() < start + kSeconds * 1000; turn()) {
    for (; sent < (Clock::now() - start) / 1000 * kUploads; ++sent) {
      double begun = Clock::now();
      players[std::size_t(base::Random::main().below(kPlayers))]->saveData(
          1008, record, {base::Scope::program(), [&, begun](int code, const Value&) {
                           if (code == 1) uploads.all.push_back(Clock::now() - begun);
                         }});
    }
  }
  bool good = uploads.report("uploads", kMost);
  return talks.report("from player to player", kTurn) && good;
}

// --- kills ---

int lostAfter(int kills, const std::filesystem::path& data) {
  constexpr std::size_t kBusy = 20;
  auto service = std::make_unique<Process>(data);
  auto players = signUp(kBusy);
  std::vector<int> sent(kBusy), confirmed(kBusy);
  std::function<void(std::size_t)> upload = [&](std::size_t i) {
    players[i]->saveData(
        0, std::to_string(++sent[i]), {base::Scope::program(), [&, i, number = sent[i]](int code, const Value&) {
                                         if (code != 1) return;
                                         confirmed[i] = number;
                                         upload(i);
                                       }});
  };
  int lost = 0;
  for (int round = 0; round < kills; ++round) {
    for (std::size_t i = 0; i < kBusy; ++i) upload(i);
    for (double end = Clock::now() + 20 + base::Random::main().below(150); Clock::now() < end;) turn();
    service = nullptr;
    for (int i = 0; i < 20; ++i) turn();  // what had left it in time arrives
    service = std::make_unique<Process>(data);
    std::size_t heard = 0;
    for (std::size_t i = 0; i < kBusy; ++i)
      players[i]->loadData("0", {base::Scope::program(), [&, i](int code, const Value& reply) {
                                   ++heard;
                                   lost += code != 1 || reply["data_list"].at(0).at(1).integer() < confirmed[i];
                                 }});
    while (heard < kBusy) turn();
  }
  int total = 0;
  for (int count : confirmed) total += count;
  fmt::print("killed {} times during some {} uploads: {} lost\n", kills, total, lost);
  return lost;
}

}  // namespace

int main(int count, char** arguments) {
  if (!std::freopen("/tmp/bench.err", "w", stderr)) return 1;  // lines are lost by the thousand
  auto folder = std::filesystem::temp_directory_path() / fmt::format("velbrook-bench-{}", getpid());
  bool good = stand(folder / "load.db");
  good = !lostAfter(count > 1 ? std::atoi(arguments[1]) : 200, folder / "kills.db") && good;
  platform::Request::forgetAll();
  std::filesystem::remove_all(folder);
  return good ? 0 : 1;
}
