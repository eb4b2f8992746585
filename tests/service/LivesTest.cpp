// Simulates a player with two devices and bad connections. At random, the player wins, buys, fights versus matches,
// takes awards, leaves the game in every possible way, and goes on with the other device. Nothing may be lost unless
// the game has told the player, and nothing may exist twice. Each device is a process, which can be killed during
// any request. The devices and the service run one after another, iteration by iteration, so that a simulation (a
// "world") repeats exactly from its seed.
#include <fmt/format.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>

#include <csignal>
#include <set>

#include "base/Random.h"
#include "platform/files/Store.h"
#include "rules/online/OnlineProfile.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Items.h"
#include "rules/profile/Player.h"
#include "rules/profile/Ui.h"
#include "rules/profile/Versus.h"
#include "rules/rewards/Claims.h"
#include "rules/rewards/SignInMonth.h"
#include "service/Online.h"
#include "service/Secrets.h"

namespace {

using base::Value;
using online::Client;
using profile::Items, profile::Player, profile::Versus;

constexpr int kIterationMs = 200;
constexpr int kBadge = 7, kPrice = 3, kDay = 100, kReward = 15;

// The connection between the test and the process of a device. Each side waits for the other's message.
struct Wire {
  int end;
  void report(const Value& message) const {
    std::string text = *platform::writeJson(message);
    if (send(end, text.data(), text.size(), MSG_NOSIGNAL) < 0) _exit(1);
  }
  Value receive() const {  // null if the other process has ended
    static std::string text(1 << 20, 0);
    ssize_t size = recv(end, text.data(), text.size(), 0);
    return size > 0 ? *platform::parseJson(std::string_view(text).substr(0, std::size_t(size))) : Value();
  }
};

// The player's actions on a device. Those from `Win` on count as playing; a player who only looks at the device does
// none of them.
enum Action { Nothing, Enter, Title, Look, Leave, LogOut, Win, Buy, Take, Fight, kActions };
enum State { Out, Entering, In, ThrownOut };  // `ThrownOut`: a login elsewhere has ended the session

// The game in the process of a device. After each iteration it reports what the player sees.
class Game {
 public:
  explicit Game(Wire wire) : wire_(wire) {
    Client::gameTransport() = [this](const auto& request, const auto& fields, const auto& callback) {
      ask(request, fields, callback);
    };
    client().requestConfig(600, 5, 1000);
    auto thrownOut = [this](bool) {
      if (state_ == In) state_ = ThrownOut;  // a profile that is still loading fails by itself
    };
    client().loggedOut().add({scope_, thrownOut});
    profile::ui().waiting = [this](const std::string&) { return cover(); };
  }
  void run() {
    while (Value step = wire_.receive()) {
      if (std::exchange(isLossReported_, false) && onlineProfile()) onlineProfile()->clearDiscardNotice();
      {
        platform::Store::BatchWrite saves;
        for (const Value& answer : step.at(2).items()) receive(int(answer.at(0).integer()), answer.at(1));
        act(Action(step.at(0).integer()), step.at(1).text());
        platform::Loop::runOnce(step.at(3).real());
      }
      for (const Value& request : std::exchange(requests_, {})) {  // sent once all changes are on disk
        wire_.report(request);
        wire_.receive();
      }
      isLossReported_ = onlineProfile() && onlineProfile()->hasDiscardedProgress();
      wire_.report(Value::list({int(state_), storedEvents(), isLossReported_}));
    }
  }

 private:
  static Client& client() { return Client::getInstance(); }
  static online::OnlineProfile* onlineProfile() {
    return static_cast<online::OnlineProfile*>(Player::onlineUserData.get());
  }

  void ask(const online::Request& request, const online::Fields& fields, const Client::TransportCallback& callback) {
    Value all = Value::record();
    for (const auto& [name, value] : fields) all.set(name, value);
    int number = ++requestCount_;
    waiting_[number] = callback;
    platform::Timers::set(scope_, request.timeout, [=, this] { receive(number, {}); });
    requests_.push_back(Value::list({number, std::string(request.path), all}));
  }
  void receive(int number, const Value& body) {
    if (auto found = waiting_.extract(number)) found.mapped()(body ? std::optional(body.text()) : std::nullopt);
  }

  std::shared_ptr<void> cover() {
    auto existing = cover_.lock();
    if (!existing) cover_ = existing = std::make_shared<int>();
    return existing;
  }

  void enter() {
    state_ = Entering;
    auto callback = [this](int code, const Value& reply) {
      if (code <= 0) return void(state_ = Out);
      auto account = base::make<online::OnlineProfile>(&client(), reply);
      account->load([=, this](bool good) { loaded(account, good); });
    };
    client().login("anna", "secret", {scope_, callback});
  }
  void loaded(const base::Ref<online::OnlineProfile>& account, bool good) {
    if (!good) {
      state_ = Out;
      account->clear();
      return client().forgetSession();
    }
    Player::onlineUserData = account;
    Player::open(0, "anna");
    state_ = In;
  }
  void goToTitle() {
    menu_.restart();
    Player::destroy();
    if (auto account = std::exchange(Player::onlineUserData, nullptr)) account->clear();
    state_ = Out;
  }
  void logOut() {
    auto left = [this, cover = cover()](int code, const Value&) {
      if (code > 0 && state_ == In) goToTitle();
    };
    onlineProfile()->saveAllChangedData([=, this] {
      if (onlineProfile() && !onlineProfile()->hasPendingChanges()) client().logout({scope_, left});
    });
  }

  // Each event is noted in the profile, in the record for orders. Only the calendar's awards are not: each day gives
  // another kind of item, so the items show which awards the player has got.
  static void note(const std::string& event) { Player::setStoreInfo(Player::storeInfo() + event + ' '); }
  static std::string storedEvents() {
    std::string all = Player::storeInfo();
    for (int day = 1; day <= 31; ++day)
      for (int times = Items::getItemCount(kDay + day); times > 0; --times) all += fmt::format("day-{} ", day);
    return all;
  }

  void act(Action action, const std::string& number) {
    auto& hearts = profile::EnergyManager::getInstance();
    constexpr int kGrowing = 6;  // below this number, hearts grow back by themselves
    if (action == Enter && state_ == Out) return enter();
    if (action == Title && state_ == ThrownOut) return goToTitle();
    if (action == Leave && onlineProfile()) return onlineProfile()->saveAllChangedData();
    if (!Player::exists() || !cover_.expired()) return;
    switch (action) {
      case Win:
        Player::addGold(1);
        Player::addDiamond(kPrice);
        hearts.addEnergyPoints(1, true);
        return note("win-" + number);
      case Buy:
        return Player::deal(
            menu_,
            [=] {
              Player::addDiamond(-kPrice);
              Items::addItem(kBadge, 1);
              note("buy-" + number);
            },
            {});
      case Look:
      case Take:
        return seeAwards(action == Take);
      case Fight:
        if (hearts.getEnergyPoints() <= kGrowing) return;
        hearts.reduceEnergyPoints();
        recordResult();
        return note("fight-" + number);
      case LogOut:
        return state_ == In ? logOut() : void();
      default:
        return;
    }
  }
  static void recordResult() {
    Value own = Value::record(
        {{"JoinData", Value::record({{"userID", Player::getOnlineUserID()}})},
         {"IsWinner", 0},
         {"RewardScore", kReward}});
    Value room = Value::record({{"Players", Value::list({own})}, {Versus::PVP_BATTLE_FINISHED, true}});
    Versus::setPVPBattleResultInfos(room);
  }

  // Looks for awards: in the calendar, in letters and for invited friends. `takes`: also claims one of each kind.
  void seeAwards(bool takes) {
    static const rewards::Claims mails("mail", [](const std::string& id, const Client::Callback& answer) {
      constexpr std::uint32_t kTaken = Client::MAIL_FLAG_READ | Client::MAIL_FLAG_DOWNLOAD;
      client().saveMailFlag(std::uint32_t(Value(id).integer()), kTaken, answer);
    });
    static const rewards::Claims thanks(
        "thanks", [](const std::string& id, const Client::Callback& answer) { client().gainInviteAwards(id, answer); });
    rewards::SignInMonth::load(menu_, [=, this](const auto& month) {
      if (takes && month && !month->isTodaySigned()) month->signIn(menu_, [](bool) {});
    });
    auto letters = [=, this](int, const Value& reply) {
      for (const Value& letter : reply["message_list"].items())
        if (takes && !letter["is_download"].integer() && take(mails, "mail-", letter["id"].text())) return;
    };
    auto friends = [=, this](int, const Value& reply) {
      for (const Value& one : reply["invite_awards"].items())
        if (takes && take(thanks, "thanks-", one.at(0).text())) return;
    };
    mails.reportAll(menu_, [=, this] { client().getMailList(0, 0, 0, 99, 0, {menu_, letters}); });
    thanks.reportAll(menu_, [=, this] { client().getInviteAwardsInfo({menu_, friends}); });
  }
  bool take(const rewards::Claims& claims, const std::string& kind, const std::string& id) {
    if (std::ranges::count(claims.taken(), id)) return false;
    auto change = [=] {
      claims.note(id)();
      Player::addGifts(1);
      note(kind + id);
    };
    Player::deal(menu_, change, [=](bool given) {
      if (given) claims.report(id);
    });
    return true;
  }

  Wire wire_;
  State state_ = Out;
  bool isLossReported_ = false;
  int requestCount_ = 0;
  std::map<int, Client::TransportCallback> waiting_;
  std::vector<Value> requests_;
  std::weak_ptr<void> cover_;  // blocks the player's actions while it exists
  base::Scope scope_, menu_;
};

struct LivesTest : Online, testing::WithParamInterface<int> {
  // The state of a device's connection. `Slow` delays everything, and repeats some requests. `RepliesLost` loses all
  // answers. `Dying` carries one more request, loses the answer, and turns into `Cut` or `Hanging`. With `Cut` requests
  // fail immediately, with `Hanging` after a timeout.
  enum ConnectionState { Good, Slow, RepliesLost, Dying, Cut, Hanging, kConnectionStates };
  struct Device {
    std::filesystem::path storage;
    pid_t id = 0;  // process of the game; 0: not running
    Wire wire{};
    ConnectionState connectionState = Good;
    State state = Out;
    bool isLossReported = false;       // the game tells the player that pending changes were dropped
    std::set<std::string> shown = {};  // events in the profile that is open there
    std::vector<Value> answers = {};
  };

  void SetUp() override {
    Online::SetUp();
    constexpr std::int64_t kStart = 1'930'644'000'000;  // Friday, March 7, 2031; no month ends during the test
    platform::Clock::setWall(kStart);
    random.seed(std::uint64_t(GetParam()));
    std::ofstream table(folder / "letters.tsv");
    table << "id\tkind\tto\tattachment\ttopic en\tmessage en\n";
    for (int letter = 1; letter <= 60; ++letter) table << letter << "\tmail\tall\t{\"cp\":1}\tHello\tA gift\n";
    table.close();
    restart();
    database = std::make_unique<service::Database>(folder / "service.db", service::Database::Shared);
    registerPlayer("anna");
    std::string code = database->row("select invite_code from account").at(0).text();
    for (const char* invited : {"bert", "carl", "dora"}) registerPlayer(invited, code);
    // Stores a password digest that is quickly checked, since the player logs in all the time.
    database->run("update account set password = ?", {service::passwordHash("secret", "$1$quick")});
    for (Device& device : devices) device.storage = folder / std::to_string(&device - devices);
    for (int day = 1; day <= 31; ++day)
      tables::SignInAwardDataManager::SIGN_IN_EVERY_DAY_AWARD_DICT[day].awardsItems = {{kDay + day, 1}};
  }
  void TearDown() override {
    for (Device& device : devices) end(device);
    tables::SignInAwardDataManager::recycle();
    Online::TearDown();
  }

  int below(int limit) { return random.below(limit); }
  bool oneIn(int in) { return below(in) == 0; }  // true at random, on average once in `in` calls

  void start(Device& device) {
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_SEQPACKET, 0, ends)) std::abort();
    ++lives;
    device.id = fork();
    if (!device.id) {
      prctl(PR_SET_PDEATHSIG, SIGKILL);
      close(ends[0]);
      platform::Timers::forgetAll();  // the fork has copied the service's timers
      platform::Files::setFolders(folder / "package", device.storage);
      Game({ends[1]}).run();
      _exit(0);
    }
    close(ends[1]);
    device.wire = {ends[0]};
  }
  void end(Device& device) {
    if (!device.id) return;
    kill(device.id, SIGKILL);
    waitpid(device.id, nullptr, 0);
    close(device.wire.end);
    device.id = 0;
    device.state = Out;
    device.shown.clear();
    device.answers.clear();
  }

  // --- the connection ---

  void sendRequest(Device& device, const Value& request) {
    constexpr int kLongDelay = 5000, kShortDelay = 10;  // ms
    const std::string path = request.at(1).text();
    online::Fields fields;
    for (const auto& [name, value] : request.at(2).fields()) fields.emplace_back(name, value.text());
    auto answer = [&device, life = device.id, number = request.at(0)](const std::optional<std::string>& body) {
      if (device.id == life) device.answers.push_back(Value::list({number, body ? *body : Value()}));
    };
    auto delay = [&] { return device.connectionState == Slow ? below(kLongDelay) : kShortDelay; };
    if (device.connectionState == Cut) return answer({});
    if (device.connectionState == Hanging) return;
    bool getsAnswers = device.connectionState == Good || device.connectionState == Slow;
    bool isPlay = path == online::kSaveDataList.path && online::field(fields, "_word") != "none";
    auto arrive = [=, this, &device, back = delay()] {
      service->ask(path, fields, [=, this, &device](const std::optional<std::string>& body) {
        hasAnswered = true;
        if (isPlay && body && online::xxteaDecode(*body)->find("SUCCESS") != std::string::npos) lastPlayed = &device;
        if (getsAnswers) platform::Timers::set(scope, back, [=] { answer(body); });
      });
    };
    platform::Timers::set(scope, delay(), arrive);
    if (device.connectionState == Slow && oneIn(10)) platform::Timers::set(scope, delay(), arrive);
    if (device.connectionState == Dying) device.connectionState = ConnectionState(Cut + below(2));
  }

  // --- what must always hold ---

  static std::set<std::string> eventsOf(const std::string& text) {
    std::set<std::string> all;
    for (std::string_view event : online::split(text))
      EXPECT_TRUE(all.emplace(event).second) << event << " is there twice";
    return all;
  }
  static int count(const std::set<std::string>& events, std::string_view kind) {
    return int(std::ranges::count_if(events, [&](const std::string& event) { return event.starts_with(kind); }));
  }

  // Checks that the records at the service agree with each other, and that no event is missing.
  void checkService() {
    std::map<std::int64_t, Value> records;
    for (const Value& row : database->rows("select key, value from record where account = 1").items()) {
      auto parsed = platform::parseJson(row.at(1).text());
      records[row.at(0).integer()] = parsed ? *parsed : row.at(1);
    }
    const Value &items = records[Player::STORAGE_KEY_TYPE_ITEMINFOS],
                &versus = records[Player::STORAGE_KEY_TYPE_PVPINFOS];
    std::string text = records[Player::STORAGE_KEY_TYPE_RECHARGE_STORE].text();
    for (int day = 1; day <= 31; ++day)
      for (auto times = items[std::to_string(kDay + day)].integer(); times > 0; --times)
        text += fmt::format("day-{} ", day);
    storedAtService = eventsOf(text);
    int wins = count(storedAtService, "win"), buys = count(storedAtService, "buy"),
        fights = count(storedAtService, "fight");
    EXPECT_EQ(records[Player::STORAGE_KEY_TYPE_GOLD].integer(), wins);
    EXPECT_EQ(records[Player::STORAGE_KEY_TYPE_DIAMOND].integer(20), 20 + kPrice * (wins - buys));
    EXPECT_EQ(items[std::to_string(kBadge)].integer(), buys);
    EXPECT_EQ(
        records[Player::STORAGE_KEY_TYPE_GIFTS].integer(),
        count(storedAtService, "mail") + count(storedAtService, "thanks"));
    auto number = [&](Versus::Field field) { return versus[std::to_string(field)].integer(); };
    if (versus) EXPECT_EQ(number(Versus::ActionPoints), 6 + wins - fights);
    EXPECT_EQ(number(Versus::ScoreTotal), kReward * fights);
    for (const auto& [event, device] : seenEvents)
      if (storedAtService.contains(event)) safeEvents.insert(event);
    for (const std::string& event : safeEvents) EXPECT_TRUE(storedAtService.contains(event)) << event << " is lost";
    auto marked = [this](const char* kind, const char* sql) {
      for (const Value& row : database->rows(sql).items()) {
        std::string event = kind + row.at(0).text();
        EXPECT_TRUE(storedAtService.contains(event)) << event << " is marked as taken, and lost";
      }
    };
    marked("mail-", "select letter from letter_flag where account = 1 and flag & 2");
    marked("thanks-", "select id from account where thanked");
    marked("day-", "select row_number() over () from sign_in where account = 1");
  }

  // --- the player ---

  void updateSeenEvents(Device& device, const Value& message) {
    bool played = device.state >= In;
    device.state = State(message.at(0).integer());
    std::set<std::string> before = std::exchange(device.shown, {});
    if (device.state < In) return;
    device.shown = eventsOf(message.at(1).text());
    if (played)
      for (const std::string& event : device.shown)
        if (!before.contains(event)) seenEvents[event] = &device;
    bool wasTold = std::exchange(device.isLossReported, message.at(2).boolean());
    if (!device.isLossReported) return;
    if (!wasTold) EXPECT_NE(lastPlayed, &device) << "the game reports a loss, but the player hasn't played elsewhere";
    std::erase_if(seenEvents, [&](const auto& one) {
      return one.second == &device && !safeEvents.contains(one.first) && !device.shown.contains(one.first);
    });
  }

  void runDevice(Device& device, Action action, double time) {
    constexpr int kKill = 1000;  // one in this many requests kills the game
    device.wire.report(Value::list({int(action), iterations, Value::list(std::exchange(device.answers, {})), time}));
    for (;;) {
      Value message = device.wire.receive();
      if (!message) {
        ADD_FAILURE() << "a game has crashed";
        return end(device);
      }
      if (!message.at(2).isRecord()) return updateSeenEvents(device, message);
      sendRequest(device, message);
      if (oneIn(kKill)) return end(device);
      device.wire.report(true);
    }
  }

  Action choose(const Device& device) {
    constexpr int kRests = 3;
    if (device.state == Out) return Enter;
    if (device.state == ThrownOut && oneIn(10)) return Title;
    return oneIn(kRests) ? Action(Look + below((plays ? kActions : Win) - Look)) : Nothing;
  }

  void step(Action action, double time = kIterationMs) {
    ++iterations;
    if (!current->id) start(*current);
    for (Device& device : devices)
      if (device.id) runDevice(device, &device == current ? action : Nothing, time);
    platform::Loop::runOnce(time);
    if (std::exchange(hasAnswered, false)) checkService();
  }

  void play() {
    constexpr int kIterations = 3000, kConnectionChange = 30, kKill = 200, kDeviceChange = 200, kNight = 1000;
    constexpr double kHours = 10 * 60 * 60 * 1000;
    for (int i = 0; i < kIterations && !HasFailure(); ++i) {
      for (Device& device : devices)
        if (oneIn(kConnectionChange))
          device.connectionState = oneIn(2) ? Good : ConnectionState(below(kConnectionStates));
      bool changes = oneIn(current->connectionState < Cut ? kDeviceChange : kDeviceChange / 4);
      if (changes) current = &devices[current == devices];
      if (oneIn(kKill)) end(*current);
      if (changes || !current->id) plays = oneIn(2);
      step(choose(*current), oneIn(kNight) ? kHours : kIterationMs);
    }
  }

  // All connections work again, and the player opens the game on both devices.
  void settle() {
    constexpr int kIterations = 150;
    for (Device& device : devices) device.connectionState = Good;
    for (int round = 0; round < 4; ++round) {
      current = &devices[round % 2];
      for (int i = 0; i < kIterations && !HasFailure(); ++i)
        step(current->state == Out ? Enter : current->state == ThrownOut ? Title : Look);
    }
    for (const auto& [event, device] : seenEvents) EXPECT_TRUE(storedAtService.contains(event)) << event << " is lost";
    Value points = database->row("select first from score where account = 1 and board = 20000");
    EXPECT_GE(points.at(0).integer(), kReward * count(storedAtService, "fight")) << "points are missing in the ranking";
  }

  std::unique_ptr<service::Database> database;
  base::Random random;
  Device devices[2], *current = devices, *lastPlayed = nullptr;
  std::map<std::string, Device*> seenEvents;          // events that the player has seen, and on which device
  std::set<std::string> storedAtService, safeEvents;  // events at the service; events that it must never lose again
  bool plays = true, hasAnswered = false;
  int lives = 0, iterations = 0;
};

}  // namespace

TEST_P(LivesTest, NothingIsLostOrDoubled) {
  play();
  if (!HasFailure()) settle();
  RecordProperty("lives", lives);
}

// A world has about twenty lives, which are starts of the game. Environment variables choose the number of worlds and
// the first seed, such as `WORLDS=1000 FIRST=5000`.
static int number(const char* name, int usual) { return getenv(name) ? std::atoi(getenv(name)) : usual; }
static const int first = number("FIRST", 0);
INSTANTIATE_TEST_SUITE_P(Worlds, LivesTest, testing::Range(first, first + number("WORLDS", 2)));
