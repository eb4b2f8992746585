// Tests the game service under load. It runs in a process of its own and is reached over real sockets:
// - With 500,000 accounts and 200,000 scores in one ranking, how much processor time does each kind of request take?
// - How fast can thirty players log in while an attacker uses 150 connections to register accounts, guess passwords and
//   send junk?
// - How fast are the answers to 1,000 players with 200 uploads per second and forty matches, while a backup is made?
// - If the service is killed 200 times during uploads, does it still have all that it had confirmed?
//
// Fails if a limit is exceeded. `bench-service 50` kills the service only 50 times.
#include "service/Process.h"

#include <algorithm>
#include <cstdio>
#include <fstream>

#include "platform/files/Request.h"
#include "rules/profile/Calendar.h"
#include "service/Database.h"

#include "rules/online/RoomConnection.h"

namespace {

using base::Value, online::Client, platform::Clock;

// Limits in ms for 99 % of the uploads, and of the messages in a room.
constexpr double kUploadLimitMs = 50, kMessageLimitMs = 1000 / 60.;
constexpr int kPlayers = 1000, kUploads = 200, kPairs = 40, kSeconds = 20;

// --- many accounts ---

void fill(const std::filesystem::path& data) {
  constexpr int kAccounts = 500'000, kScores = 200'000, kBoard = 20001;
  {
    Process makesTables(data);
  }
  service::Database file(data, service::Database::Shared);
  const std::string count = "with recursive n(i) as (select 1 union all select i + 1 from n where i < ?1) ";
  file.run("begin");
  file.run(
      "insert into account (name, password, nickname, email, invite_code, invited_by, made) " + count +
          "select 'crowd' || i, '-', 'Dr. ' || i, '', 'code' || i, 0, 0 from n",
      {kAccounts});
  file.run(
      "insert into score " + count + "select ?2, ?3, i * 2, abs(random()) % 100000, 7 from n",
      {kScores, kBoard, profile::Calendar::week(Clock::wall())});
  file.run("commit");
}

double mainThreadTime(pid_t id) {  // ms
  double nanoseconds = 0;
  std::ifstream(fmt::format("/proc/{}/task/{}/schedstat", id, id)) >> nanoseconds;
  return nanoseconds / 1e6;
}

bool measureRequests(const std::filesystem::path& data) {
  constexpr int kTimes = 200;
  constexpr double kLimitMs = 1;
  fill(data);
  Process service(data);
  auto players = registerPlayers(20);
  std::string friends;
  for (int i = 1; i <= 100; ++i) friends += fmt::format("crowd{},", i * 100);
  const std::string record = R"({"0":")" + std::string(4000, '7') + R"("})";
  const std::tuple<const char*, online::Request, Client::Values> requests[] = {
      {"a record is saved", online::kSaveData, {1008, record}},
      {"a purchase is saved", online::kSaveDataList, {R"({"0":"300","1":"20","1008":"{}"})"}},
      {"the profile is loaded", online::kLoadData, {"0,1,2,3,4,5,1008"}},
      {"a score is saved", online::kSaveNumeric, {20001, "500,3"}},
      {"the first page of the ranks", online::kRanking, {20001, 0, 0, 10}},
      {"a page in the middle", online::kRanking, {20001, 0, 100000, 10}},
      {"the player's own rank", online::kRankingUser, {20001, 0, 10}},
      {"the ranks of 100 friends", online::kRankingUserList, {20001, 0, friends}},
      {"a random name", online::kAccountRand, {}},
      {"a heartbeat", online::kHeartbeat, {1}},
      {"unread mail", online::kMailList, {0, 0, 0, 99, 2}},
      {"a gift to a friend", online::kSendMessage, {0, "player1", 16, "{}"}},
      {"gifts of friends", online::kReceiveMessage, {16, 0, 100}},
      {"a day of the calendar", online::kDailySignIn, {2026, 1, 1}},
      {"awards for friends", online::kInviteAwardsInfo, {}},
      {"an entry of the usage log", online::kSaveLog, {1, 2, 3, 4, "text"}},
      {"a room is opened", online::kRoomCreate, {"", "versus", "true", "{}"}}};
  bool good = true;
  for (auto& [name, request, values] : requests) {
    double before = mainThreadTime(service.id);
    int received = 0, refused = 0;
    for (int sent = 0; sent < kTimes; ++sent) {
      auto answered = [&](int code, const Value&) {
        ++received;
        refused += code < 0;
      };
      players[std::size_t(sent) % players.size()]->ask(request, values, {base::Scope::program(), answered});
      while (received <= sent) deliverAndSleep();
    }
    double each = (mainThreadTime(service.id) - before) / kTimes;
    fmt::print("{}: {:.2f} ms{}\n", name, each, refused ? fmt::format(", {} refused", refused) : "");
    good &= each < kLimitMs && !refused;
  }
  return good;
}

// --- an attacker ---

online::Client::Transport transportFrom(const std::string& address) {
  return [address](
             const online::Request& request, const online::Fields& fields, const Client::TransportCallback& answered) {
    platform::Request::start(
        base::Scope::program(), fmt::format("http://127.0.0.1:{}{}", kPort, request.path),
        [=](const platform::Response& answer) {
          answered(answer.good ? std::optional(std::string(base::asText(answer.body))) : std::nullopt);
        },
        {.fields = fields, .post = true, .headers = {{"X-Forwarded-For", address}}});
  };
}

// An attacker in a process of its own, which waits until `start` is called.
class Attacker {
 public:
  Attacker() {
    if (pipe(pipe_) != 0) std::abort();
    id_ = fork();
    if (id_) return;
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    char word;
    if (read(pipe_[0], &word, 1) == 1) attack();
    _exit(0);
  }
  ~Attacker() {
    kill(id_, SIGKILL);
    waitpid(id_, nullptr, 0);
  }
  void start() {
    if (write(pipe_[1], "x", 1) != 1) std::abort();
  }

 private:
  [[noreturn]] static void attack() {
    constexpr int kConnections = 150;
    auto attacker = base::make<Client>(transportFrom("10.0.0.1"));
    attacker->requestConfig(1 << 30, 0, 1000);
    const std::string junk(900'000, '%');
    int number = 0;
    std::function<void(int)> go = [&](int connection) {
      Client::Callback again{base::Scope::program(), [&, connection](int, const Value&) { go(connection); }};
      std::string name = fmt::format("evil{}", ++number);
      if (connection % 10 < 5) return attacker->ask(online::kRegister, {name, "", "", "secret", 0, 2, ""}, again);
      if (connection % 10 < 9)
        return attacker->ask(online::kLogin, {fmt::format("player{}", number % 30 + 1), name, 2}, again);
      attacker->ask(online::kSaveDataList, {junk + name}, again);
    };
    for (int connection = 0; connection < kConnections; ++connection) go(connection);
    while (true) deliverAndSleep();
  }
  int pipe_[2];
  pid_t id_;
};

// Thirty players log in within three seconds, each on an unknown device and from an address of its own.
bool measureLogins(const char* when, int network) {
  constexpr int kLogins = 30;
  constexpr double kIntervalMs = 100, kMedianLimitMs = 500;
  std::vector<double> times;
  std::vector<base::Ref<Client>> players;
  int refused = 0;
  double start = Clock::now();
  while (int(times.size()) + refused < kLogins) {
    if (int(players.size()) < kLogins && Clock::now() - start > kIntervalMs * double(players.size())) {
      int number = int(players.size()) + 1;
      players.push_back(base::make<Client>(transportFrom(fmt::format("10.{}.0.{}", network, number))));
      players.back()->login(
          fmt::format("player{}", number), "secret",
          {base::Scope::program(), [&, begun = Clock::now()](int code, const Value&) {
             if (code > 0)
               times.push_back(Clock::now() - begun);
             else
               ++refused;
           }});
    }
    deliverAndSleep();
  }
  std::ranges::sort(times);
  double half = times.empty() ? 0 : times[times.size() / 2], all = times.empty() ? 0 : times.back();
  fmt::print(
      "{}: {} of {} logins refused; half within {:.0f} ms, all within {:.0f}\n", when, refused, kLogins, half, all);
  return !refused && half <= kMedianLimitMs;
}

bool testAttack(const std::filesystem::path& data, Attacker& attacker) {
  Process service(data);
  registerPlayers(30);
  bool good = measureLogins("without an attack", 1);
  attacker.start();
  double before = mainThreadTime(service.id), start = Clock::now();
  good &= measureLogins("during an attack over 150 connections", 2);
  fmt::print(
      "the main thread was busy for {:.0f} % of that time\n",
      (mainThreadTime(service.id) - before) / (Clock::now() - start) * 100);
  return good;
}

// --- load ---

struct Times {
  std::vector<double> all;
  bool report(const char* what, double limitMs) {
    std::ranges::sort(all);
    double percentile99 = all[all.size() * 99 / 100];
    fmt::print(
        "{}: {} in {} s; half within {:.1f} ms, 99 % within {:.1f}, all within {:.1f}\n", what, all.size(), kSeconds,
        all[all.size() / 2], percentile99, all.back());
    return percentile99 <= limitMs;
  }
};

// A player in a match. Like a battle, it sends two messages per second to its room. Each contains the time, which the
// room sends back, so the delay can be measured.
struct MatchPlayer {
  base::Ref<Client> client;
  Times& times;
  std::string seat = {};
  std::int64_t after = 0, sentMessages = 0;
  double first = base::Random::main().below(500);
  platform::RepeatingTimer sendTimer{500};
  base::Scope scope = {};

  void begin() {
    auto joined = [this](int, const Value& reply) {
      seat = reply["seat"].text();
      listen();
      sendTimer.fired().add({scope, [this] { sendTime(); }});
      platform::Timers::set(scope, first, [this] { sendTimer.start(); });
    };
    auto made = [this, joined](int, const Value& reply) {
      client->ask(online::kRoomJoin, {reply["room"], "{}"}, {scope, joined});
    };
    client->ask(online::kRoomCreate, {"", "versus", "true", "{}"}, {scope, made});
  }
  void sendTime() {
    std::string message = fmt::format(R"([["REQ_GET_ROOM_INFO",[{}]]])", Clock::now());
    client->ask(online::kRoomSend, {seat, ++sentMessages, online::packed(message)}, {});
  }
  void listen() {
    auto received = [this](int code, const Value& reply) {
      for (const Value& message : reply["messages"].items()) {
        after = message.at(0).integer();
        if (message.at(1).text() == "REQ_GET_ROOM_INFO") times.all.push_back(Clock::now() - message.at(2).at(0).real());
      }
      if (code > 0) listen();
    };
    client->ask(online::kRoomReceive, {seat, after}, {scope, received});
  }
};

// Makes a backup while players are saving, and restores it.
class Backup {
 public:
  explicit Backup(const std::filesystem::path& data) : data_(data), copy_(data.string() + ".copy") {}
  void begin() {
    start_ = Clock::now();
    id_ = Process::start(data_, {"--copy", copy_});
  }
  void check() {
    if (!id_ || waitpid(id_, &status_, WNOHANG) != id_) return;
    id_ = 0;
    std::error_code none;
    double size = status_ ? 0 : double(std::filesystem::file_size(copy_, none)) / 1e6;
    fmt::print("a backup of {:.0f} MB took {:.1f} s meanwhile\n", size, (Clock::now() - start_) / 1000);
  }
  bool restore() {
    int status;
    waitpid(Process::start(data_, {"--restore", copy_}), &status, 0);
    return status == 0;
  }
  bool isGood() const { return !id_ && status_ == 0; }

 private:
  std::filesystem::path data_, copy_;
  double start_ = 0;
  pid_t id_ = 0;
  int status_ = -1;
};

bool testLoad(const std::filesystem::path& data) {
  auto service = std::make_unique<Process>(data);
  auto players = registerPlayers(kPlayers);
  Times uploads, messages;
  std::vector<std::unique_ptr<MatchPlayer>> matchPlayers;
  for (int i = 0; i < kPairs * 2; ++i) {
    matchPlayers.push_back(std::make_unique<MatchPlayer>(players[std::size_t(i)], messages));
    matchPlayers.back()->begin();
  }
  const std::string record = R"({"0":")" + std::string(4000, '7') + R"("})";
  Backup backup(data);
  backup.begin();
  double start = Clock::now();
  for (int sent = 0; Clock::now() < start + kSeconds * 1000; deliverAndSleep()) {
    backup.check();
    for (; sent < (Clock::now() - start) / 1000 * kUploads; ++sent) {
      double begun = Clock::now();
      auto saved = [&, begun](int code, const Value&) {
        if (code == 1) uploads.all.push_back(Clock::now() - begun);
      };
      players[std::size_t(base::Random::main().below(kPlayers))]->saveData(
          1008, record, {base::Scope::program(), saved});
    }
  }
  bool good = uploads.report("uploads", kUploadLimitMs);
  good &= messages.report("messages to a room and back", kMessageLimitMs);
  bool refuses = !backup.restore();
  service = nullptr;
  bool restores = backup.isGood() && backup.restore();
  service = std::make_unique<Process>(data);
  int loginResult = 0;  // restoring ends all sessions
  players.back()->login(
      fmt::format("player{}", kPlayers), "secret",
      {base::Scope::program(), [&](int code, const Value&) { loginResult = code; }});
  while (!loginResult) deliverAndSleep();
  restores = restores && loginResult > 0;
  fmt::print(
      "restoring the backup {} while the service runs, and {} afterwards\n", refuses ? "is refused" : "works",
      restores ? "works" : "fails");
  return good && refuses && restores;
}

}  // namespace

int main(int count, char** arguments) {
  auto folder = std::filesystem::temp_directory_path() / fmt::format("velbrook-bench-{}", getpid());
  std::filesystem::create_directories(folder);
  if (!std::freopen((folder / "errors").c_str(), "w", stderr)) return 1;  // thousands of lost connections are logged
  auto attacker = std::make_unique<Attacker>();  // forks before there are connections that it could inherit
  bool good = measureRequests(folder / "crowd.db");
  good &= testAttack(folder / "crowd.db", *attacker);
  attacker = nullptr;
  good &= testLoad(folder / "crowd.db");
  int times = count > 1 ? std::atoi(arguments[1]) : 200;
  Kills kills(times, folder / "kills.db");
  fmt::print("killed {} times: {} of {} confirmed uploads lost\n", times, kills.lost, kills.confirmed);
  platform::Request::forgetAll();
  std::filesystem::remove_all(folder);
  return good && !kills.lost ? 0 : 1;
}
