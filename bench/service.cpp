// What the game service stands: 1,000 players signed in, 200 uploads a second, and forty battles whose players talk;
// then it is killed 200 times while records come in, and must have every one that it has confirmed. Over real sockets,
// the service in a process of its own. Fails when a limit is broken.
//   bench-service [kills]
#include "service/Process.h"

#include <algorithm>
#include <cstdio>

#include "rules/online/RoomConnection.h"

namespace {

using base::Value, online::Client, platform::Clock;

constexpr double kMost = 50, kTurn = 1000 / 60.;  // ms, for 99 of 100
constexpr int kPlayers = 1000, kUploads = 200, kPairs = 40, kSeconds = 20;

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

// Asks his room twice a second, as often as a battle speaks, and hears back the time at which he asked.
struct Fighter {
  base::Ref<Client> client;
  Times& times;
  std::string seat = {};
  std::int64_t after = 0, said = 0;
  double first = base::Random::main().below(500);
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
                                                                   platform::Timers::set(
                                                                       scope, first, [this] { talk.start(); });
                                                                 }});
         }});
  }
  void say() {
    std::string message = fmt::format(R"([["REQ_GET_ROOM_INFO",[{}]]])", Clock::now());
    client->ask(online::kRoomSend, {seat, ++said, online::packed(message)}, {});
  }
  void listen() {
    client->ask(
        online::kRoomReceive, {seat, after}, {scope, [this](int code, const Value& reply) {
                                                for (const Value& message : reply["messages"].items()) {
                                                  after = message.at(0).integer();
                                                  if (message.at(1).text() == "REQ_GET_ROOM_INFO")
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
  const std::string record = R"({"0":")" + std::string(4000, '7') + R"("})";
  double start = Clock::now();
  for (int sent = 0; Clock::now() < start + kSeconds * 1000; turnWithPeer()) {
    for (; sent < (Clock::now() - start) / 1000 * kUploads; ++sent) {
      double begun = Clock::now();
      players[std::size_t(base::Random::main().below(kPlayers))]->saveData(
          1008, record, {base::Scope::program(), [&, begun](int code, const Value&) {
                           if (code == 1) uploads.all.push_back(Clock::now() - begun);
                         }});
    }
  }
  bool good = uploads.report("uploads", kMost);
  return talks.report("over a room and back", kTurn) && good;
}

}  // namespace

int main(int count, char** arguments) {
  if (!std::freopen("/tmp/bench.err", "w", stderr)) return 1;  // lines are lost by the thousand
  auto folder = std::filesystem::temp_directory_path() / fmt::format("velbrook-bench-{}", getpid());
  bool good = stand(folder / "load.db");
  int times = count > 1 ? std::atoi(arguments[1]) : 200;
  Kills kills(times, folder / "kills.db");
  fmt::print("killed {} times: {} of {} confirmed uploads lost\n", times, kills.lost, kills.confirmed);
  platform::Request::forgetAll();
  std::filesystem::remove_all(folder);
  return good && !kills.lost ? 0 : 1;
}
