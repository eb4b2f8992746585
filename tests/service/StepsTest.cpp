// Tries every sequence of three steps that a player with two devices can take. Such a sequence is called a life. In
// each step, the player wins, buys, takes an award, only looks at the awards, closes the game or loses it in a crash.
// During the step, the connection works, is cut off, or loses all answers. After the last step all connections work,
// and the player opens the game on both devices. Nothing may be lost unless the game has told the player, and nothing
// may exist twice.
#include "platform/files/Store.h"
#include "rules/online/OnlineProfile.h"
#include "rules/profile/Items.h"
#include "rules/profile/Player.h"
#include "rules/rewards/Claims.h"
#include "service/Online.h"
#include "service/Secrets.h"

namespace {

using base::Value;
using online::Client, online::OnlineProfile;
using profile::Items, profile::Player;

constexpr int kBadge = 7, kPrice = 3, kAwards = 4;

enum Action { Win, Buy, Take, Look, Close, Lose };
enum ConnectionState { Good, Cut, RepliesLost, kConnectionStates };
struct Step {
  int device;
  Action action;
  ConnectionState connectionState;
  std::string text() const {
    constexpr const char *kActions[] = {"wins", "buys", "takes an award", "looks", "closes the game", "loses the game"},
                         *kConnections[] = {"", ", the connection is cut", ", no answers come"};
    return fmt::format("{} {}{}\n", device ? "tablet" : "phone", kActions[action], kConnections[connectionState]);
  }
};

// The number of different steps on one device. `Lose` counts once, since the connection doesn't matter for it.
constexpr int kSteps = int(Lose) * kConnectionStates + 1;
Step step(int number) {
  return {
      number / kSteps, Action(number % kSteps / kConnectionStates),
      ConnectionState(number % kSteps % kConnectionStates)};
}

struct StepsTest : Online, testing::WithParamInterface<int> {
  struct Device {
    std::string name;
    base::Ref<Client> client{};  // null while the game is closed
    base::Ref<OnlineProfile> account{};
    ConnectionState connectionState = Good;
    int endedGames = 0, pendingDeals = 0;  // how often the game has ended here; deals without an answer
    bool hasPlayed = false;                // something won or spent here may have reached the service
  };

  void SetUp() override {
    constexpr const char* kMemory = "/dev/shm";  // in memory: ten times as fast as a disk
    if (std::filesystem::is_directory(kMemory)) setenv("TMPDIR", kMemory, 1);
    Online::SetUp();
    std::ofstream table(folder / "letters.tsv");
    table << "id\tkind\tto\tattachment\ttopic en\tmessage en\n";
    for (int letter = 1; letter <= kAwards; ++letter) table << letter << "\tmail\tall\t{\"cp\":1}\tHello\tA gift\n";
    table.close();
    restart();
    database = std::make_unique<service::Database>(folder / "service.db", service::Database::Shared);
  }
  void TearDown() override {
    for (Device& device : devices) endGame(device);
    database = nullptr;
    Online::TearDown();
  }

  // Adds an account for each life, in a single transaction. Must be called while the service doesn't write.
  void addAccounts(int count) {
    database->atomically([&] {
      for (int i = 1; i <= count; ++i)
        database->run(
            "insert into account (name, password, nickname, email, invite_code, invited_by, made, days)"
            " values (?, ?, '', '', ?, 0, 0, 0)",
            {nameOf(i), digest, nameOf(i)});
    });
    database->commit();
  }
  static std::string nameOf(int player) { return "anna" + std::to_string(player); }

  void newPlayer() {
    for (Device& device : devices) {
      endGame(device);
      device.hasPlayed = false;
      Player::accountStore(device.name)->removeAll();
    }
    ++player;
    seen.clear();
    failed.clear();
    isLossReported = false;
  }

  // --- a device ---

  void run(double time = 2000) {
    constexpr double kIterationMs = 200;
    for (double left = time; left > 0; left -= kIterationMs) platform::Loop::runOnce(kIterationMs);
  }

  void sendRequest(Device& device, const online::Request& request, const online::Fields& fields, const auto& callback) {
    device.hasPlayed |= device.pendingDeals && device.connectionState != Cut;
    if (device.connectionState != Cut)
      service->ask(request.path, fields, device.connectionState == Good ? callback : [](const auto&) {});
    auto fail = [callback] { callback({}); };
    if (device.connectionState != Good)
      platform::Timers::set(scope, device.connectionState == Cut ? 0 : request.timeout, fail);
  }

  // The player goes on with this device. Opens the profile there, and logs in first if necessary.
  void useDevice(Device& device) {
    constexpr int kMaxIterations = 100;
    // The game blocks all input until a purchase is answered.
    for (int i = 0; device.pendingDeals && i < 2 * kMaxIterations; ++i) run(200);
    ASSERT_EQ(device.pendingDeals, 0);
    if (device.client && !device.client->isLogin()) endGame(device);
    if (current != &device) Player::destroy();
    current = &device;
    if (!device.client) {
      device.connectionState = Good;
      device.client = base::make<Client>([&](const auto& request, const auto& fields, const auto& callback) {
        sendRequest(device, request, fields, callback);
      });
      device.client->requestConfig(600, 5, 1000);
      Value reply = awaitAnswer([&](auto answer) { device.client->login(nameOf(player), "secret", answer); }).reply;
      Value info = reply["account_info"];
      info.set("username", device.name);
      reply.set("account_info", info);
      device.account = base::make<OnlineProfile>(device.client, reply);
      std::optional<bool> isLoaded;
      device.account->load([&](bool loaded) { isLoaded = loaded; });
      for (int i = 0; i < kMaxIterations && !isLoaded; ++i) platform::Loop::runOnce(10);
      ASSERT_EQ(isLoaded, true);
      isLossReported |= device.account->hasDiscardedProgress();
      device.account->clearDiscardNotice();
    }
    if (Player::exists()) return;
    Player::onlineUserData = device.account;
    Player::open(0, device.name);
  }

  void endGame(Device& device) {
    ++device.endedGames;
    device.pendingDeals = 0;
    if (current == &device) {
      Player::destroy();
      Player::onlineUserData = nullptr;
      current = nullptr;
    }
    if (device.account) device.account->clear();
    device.account = nullptr;
    device.client = nullptr;
  }

  // --- the player's actions ---

  static void note(const std::string& event) { Player::setStoreInfo(Player::storeInfo() + event + ' '); }

  void deal(
      Device& device, const std::string& event, std::function<void()> change, std::function<void()> then = [] {}) {
    ++device.pendingDeals;
    auto noted = [=] {
      change();
      note(event);
    };
    Player::deal(scope, noted, [=, this, &device, endedGames = device.endedGames](bool made) {
      if (device.endedGames != endedGames) return;
      --device.pendingDeals;
      (made ? seen : failed).insert(event);
      if (made) then();
    });
  }

  void checkMail(Device& device, bool takes) {
    auto report = [&device](const std::string& letter, const Client::Callback& answer) {
      constexpr std::uint32_t kTaken = Client::MAIL_FLAG_READ | Client::MAIL_FLAG_DOWNLOAD;
      if (device.client) device.client->saveMailFlag(std::uint32_t(Value(letter).integer()), kTaken, answer);
    };
    rewards::Claims mails("mail", report);
    auto letters = [=, this, &device](int, const Value& reply) {
      for (const Value& letter : reply["message_list"].items()) {
        std::string number = letter["id"].text();
        if (!takes || letter["is_download"].integer() || std::ranges::count(mails.taken(), number)) continue;
        auto change = [=] {
          mails.note(number)();
          Player::addGifts(1);
        };
        return deal(device, "mail-" + number, change, [=] { mails.report(number); });
      }
    };
    mails.reportAll(scope, [=, this, &device] {
      if (device.client) device.client->getMailList(0, 0, 0, 99, 0, {scope, letters});
    });
  }

  void perform(const Step& step) {
    Device& device = devices[step.device];
    if (step.action == Lose) return endGame(device);
    if (step.action == Close && !device.client) return;
    if (device.client) device.connectionState = step.connectionState;
    useDevice(device);
    device.connectionState = step.connectionState;
    std::string event = std::to_string(++events);
    switch (step.action) {
      case Win:
        device.hasPlayed = true;
        Player::addGold(1);
        Player::addDiamond(kPrice);
        note("win-" + event);
        seen.insert("win-" + event);
        break;
      case Buy:
        deal(device, "buy-" + event, [] {
          Player::addDiamond(-kPrice);
          Items::addItem(kBadge, 1);
        });
        break;
      case Close:
        device.account->saveAllChangedData();
        run(1000);
        return endGame(device);
      default:
        checkMail(device, step.action == Take);
    }
    run();
  }

  // --- the result ---

  static std::set<std::string> storedEvents() {
    std::set<std::string> all;
    const std::string text = Player::storeInfo();
    for (std::string_view event : online::split(text))
      EXPECT_TRUE(all.emplace(event).second) << event << " is there twice";
    return all;
  }
  static int count(const std::set<std::string>& events, std::string_view kind) {
    return int(std::ranges::count_if(events, [&](const std::string& event) { return event.starts_with(kind); }));
  }

  void settle() {
    for (Device& device : devices) device.connectionState = Good;
    run();
    for (int round = 0; round < 3; ++round) {
      Device& device = devices[round % 2];
      do {
        useDevice(device);
        checkMail(device, false);
        run();
      } while (!device.client->isLogin() && !HasFatalFailure());
    }
  }
  void check() {
    std::set<std::string> stored = storedEvents();
    int wins = count(stored, "win"), buys = count(stored, "buy");
    EXPECT_EQ(Player::gold(), wins);
    EXPECT_EQ(Player::diamond(), 20 + kPrice * (wins - buys));
    EXPECT_EQ(Items::getItemCount(kBadge), buys);
    EXPECT_EQ(Player::gifts(), count(stored, "mail"));
    for (const Value& row :
         database->rows("select letter from letter_flag where account = ? and flag & 2", {player}).items())
      EXPECT_TRUE(stored.contains("mail-" + row.at(0).text())) << "marked as taken, and lost";
    bool hasPlayedOnBoth = devices[0].hasPlayed && devices[1].hasPlayed, mayBeLost = isLossReported && hasPlayedOnBoth;
    for (const std::string& event : seen) EXPECT_TRUE(mayBeLost || stored.contains(event)) << event << " is lost";
    for (const std::string& event : failed)
      EXPECT_TRUE(hasPlayedOnBoth || seen.contains(event) || !stored.contains(event))
          << event << " had failed, but took effect";
    EXPECT_TRUE(!isLossReported || mayBeLost)
        << "the game reports a loss, but the player hasn't played on both devices";
  }

  void playLife(const std::vector<Step>& steps) {
    std::string all;
    for (const Step& one : steps) all += one.text();
    SCOPED_TRACE(all);
    newPlayer();
    for (const Step& one : steps) perform(one);
    settle();
    check();
  }

  std::unique_ptr<service::Database> database;
  const std::string digest = service::passwordHash("secret", "$1$quick");
  Device devices[2] = {{"phone"}, {"tablet"}}, *current = nullptr;
  int player = 0, events = 0;
  std::set<std::string> seen, failed;  // events whose success or failure the player has seen
  bool isLossReported = false;
};

}  // namespace

// The first step is always on the phone. The two devices are alike, so that is enough.
TEST_P(StepsTest, NothingIsLostOrDoubled) {
  const int length = getenv("STEPS") ? std::atoi(getenv("STEPS")) : 3;
  constexpr int kAll = 2 * kSteps;
  int lives = 1;
  for (int i = 1; i < length; ++i) lives *= kAll;
  addAccounts(lives);
  for (int life = 0; life < lives; ++life) {
    std::vector<Step> steps{step(GetParam())};
    for (int i = 1, rest = life; i < length; ++i, rest /= kAll) steps.push_back(step(rest % kAll));
    alarm(600);  // in s; with `STEPS=4`, the whole test may take longer than tests/main.cpp allows
    playLife(steps);
  }
}
INSTANTIATE_TEST_SUITE_P(First, StepsTest, testing::Range(0, kSteps));
