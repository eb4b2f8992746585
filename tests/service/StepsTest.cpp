// Tries every sequence of three steps that a player with two devices can take. Such a sequence is called a life. In
// each step the player wins, buys, takes an award, looks, closes the game or loses it in a crash. Meanwhile the
// connection works, is cut before the service, or loses the answers. After the last step all connections work, and the
// player looks at both devices. Nothing may be lost unless the game has told the player, and nothing may be there
// twice.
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

enum Deed { Win, Buy, Take, Look, Close, Lose };
enum Way { Whole, Cut, Deaf, kWays };
struct Step {
  int device;
  Deed deed;
  Way way;
  std::string text() const {
    constexpr const char *kDeeds[] = {"wins", "buys", "takes an award", "looks", "closes the game", "loses the game"},
                         *kLines[] = {"", ", the connection is cut", ", no answers come"};
    return fmt::format("{} {}{}\n", device ? "tablet" : "phone", kDeeds[deed], kLines[way]);
  }
};

// The number of different steps on one device. `Lose` counts once, since the connection doesn't matter for it.
constexpr int kSteps = int(Lose) * kWays + 1;
Step step(int number) { return {number / kSteps, Deed(number % kSteps / kWays), Way(number % kSteps % kWays)}; }

struct StepsTest : Online, testing::WithParamInterface<int> {
  struct Device {
    std::string name;
    base::Ref<Client> client{};  // null while the game is closed
    base::Ref<OnlineProfile> account{};
    Way way = Whole;
    int life = 0, deals = 0;  // how often the game has ended; number of deals without an answer
    bool hasPlayed = false;   // the service may have heard of something won or spent here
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
    file = std::make_unique<service::Database>(folder / "service.db", service::Database::Visited);
  }
  void TearDown() override {
    for (Device& device : devices) lose(device);
    file = nullptr;
    platform::Store::forgetAll();
    Online::TearDown();
  }

  // Adds an account for each life, in a single transaction. Must be called while the service doesn't write.
  void signUp(int count) {
    file->together([&] {
      for (int i = 1; i <= count; ++i)
        file->run(
            "insert into account (name, password, nickname, email, invite_code, invited_by, made, days)"
            " values (?, ?, '', '', ?, 0, 0, 0)",
            {nameOf(i), digest, nameOf(i)});
    });
    file->keep();
  }
  static std::string nameOf(int player) { return "anna" + std::to_string(player); }

  void newPlayer() {
    for (Device& device : devices) {
      lose(device);
      device.hasPlayed = false;
      Player::accountStore(device.name)->empty();
    }
    ++player;
    seen.clear();
    failed.clear();
    isTold = false;
  }

  // --- a device ---

  void pass(double time = 2000) {
    constexpr double kTurn = 200;
    for (double left = time; left > 0; left -= kTurn) platform::Loop::runOnce(kTurn);
  }

  void carry(Device& device, const online::Request& request, const online::Fields& fields, const auto& answered) {
    device.hasPlayed |= device.deals && device.way != Cut;
    if (device.way != Cut) service->ask(request.path, fields, device.way == Whole ? answered : [](const auto&) {});
    auto hang = [answered] { answered({}); };
    if (device.way != Whole) platform::Timers::set(scope, device.way == Cut ? 0 : request.patience, hang);
  }

  // The player takes this device in hand. Opens the profile there, and logs in first if necessary.
  void take(Device& device) {
    constexpr int kTurns = 100;
    // The game blocks all input until a purchase is answered.
    for (int turn = 0; device.deals && turn < 2 * kTurns; ++turn) pass(200);
    ASSERT_EQ(device.deals, 0);
    if (device.client && !device.client->isLogin()) lose(device);
    if (held != &device) Player::destroy();
    held = &device;
    if (!device.client) {
      device.way = Whole;
      device.client = base::make<Client>([&](const auto& request, const auto& fields, const auto& answered) {
        carry(device, request, fields, answered);
      });
      device.client->requestConfig(600, 5, 1000);
      Value reply = hear([&](auto answer) { device.client->login(nameOf(player), "secret", answer); }).reply;
      Value info = reply["account_info"];
      info.set("username", device.name);
      device.account = base::make<OnlineProfile>(device.client, reply, -1);
      std::optional<bool> good;
      device.account->load([&](bool loaded) { good = loaded; });
      for (int i = 0; i < kTurns && !good; ++i) platform::Loop::runOnce(10);
      ASSERT_EQ(good, true);
      isTold |= device.account->hasDropped();
      device.account->dropIsTold();
    }
    if (Player::exists()) return;
    Player::onlineUserData = device.account;
    Player::isOnlineUser = true;
    Player::open(0, device.name);
  }

  void lose(Device& device) {
    ++device.life;
    device.deals = 0;
    if (held == &device) {
      Player::destroy();
      Player::onlineUserData = nullptr;
      held = nullptr;
    }
    if (device.account) device.account->clear();
    device.account = nullptr;
    device.client = nullptr;
  }

  // --- the player's actions ---

  static void note(const std::string& event) { Player::setStoreInfo(Player::storeInfo() + event + ' '); }

  void deal(
      Device& device, const std::string& event, std::function<void()> change, std::function<void()> then = [] {}) {
    ++device.deals;
    auto noted = [=] {
      change();
      note(event);
    };
    Player::deal(scope, noted, [=, this, &device, life = device.life](bool made) {
      if (device.life != life) return;
      --device.deals;
      (made ? seen : failed).insert(event);
      if (made) then();
    });
  }

  void look(Device& device, bool takes) {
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

  void act(const Step& step) {
    Device& device = devices[step.device];
    if (step.deed == Lose) return lose(device);
    if (step.deed == Close && !device.client) return;
    if (device.client) device.way = step.way;
    take(device);
    device.way = step.way;
    std::string event = std::to_string(++events);
    switch (step.deed) {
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
        pass(1000);
        return lose(device);
      default:
        look(device, step.deed == Take);
    }
    pass();
  }

  // --- the result ---

  static std::set<std::string> told() {
    std::set<std::string> all;
    const std::string text = Player::storeInfo();
    for (std::string_view event : online::words(text))
      EXPECT_TRUE(all.emplace(event).second) << event << " is there twice";
    return all;
  }
  static int count(const std::set<std::string>& events, std::string_view kind) {
    return int(std::ranges::count_if(events, [&](const std::string& event) { return event.starts_with(kind); }));
  }

  void settle() {
    for (Device& device : devices) device.way = Whole;
    pass();
    for (int round = 0; round < 3; ++round) {
      Device& device = devices[round % 2];
      do {
        take(device);
        look(device, false);
        pass();
      } while (!device.client->isLogin() && !HasFatalFailure());
    }
  }
  void check() {
    std::set<std::string> kept = told();
    int wins = count(kept, "win"), buys = count(kept, "buy");
    EXPECT_EQ(Player::gold(), wins);
    EXPECT_EQ(Player::diamond(), 20 + kPrice * (wins - buys));
    EXPECT_EQ(Items::getItemCount(kBadge), buys);
    EXPECT_EQ(Player::gifts(), count(kept, "mail"));
    for (const Value& row :
         file->rows("select letter from letter_flag where account = ? and flag & 2", {player}).items())
      EXPECT_TRUE(kept.contains("mail-" + row.at(0).text())) << "marked as taken, and lost";
    bool hasPlayedOnBoth = devices[0].hasPlayed && devices[1].hasPlayed, mayBeLost = isTold && hasPlayedOnBoth;
    for (const std::string& event : seen) EXPECT_TRUE(mayBeLost || kept.contains(event)) << event << " is lost";
    for (const std::string& event : failed)
      EXPECT_TRUE(hasPlayedOnBoth || seen.contains(event) || !kept.contains(event))
          << event << " had failed, but took effect";
    EXPECT_TRUE(!isTold || mayBeLost) << "the game reports a loss, but the player hasn't played on both devices";
  }

  void live(const std::vector<Step>& steps) {
    std::string all;
    for (const Step& one : steps) all += one.text();
    SCOPED_TRACE(all);
    newPlayer();
    for (const Step& one : steps) act(one);
    settle();
    check();
  }

  std::unique_ptr<service::Database> file;
  const std::string digest = service::passwordDigest("secret", "$1$quick");
  Device devices[2] = {{"phone"}, {"tablet"}}, *held = nullptr;
  int player = 0, events = 0;
  std::set<std::string> seen, failed;  // events whose success or failure the player has seen
  bool isTold = false;
};

}  // namespace

// The first step is always on the phone. The two devices are alike, so that is enough.
TEST_P(StepsTest, NothingIsLostOrDoubled) {
  const int length = getenv("STEPS") ? std::atoi(getenv("STEPS")) : 3;
  constexpr int kAll = 2 * kSteps;
  int lives = 1;
  for (int i = 1; i < length; ++i) lives *= kAll;
  signUp(lives);
  for (int life = 0; life < lives; ++life) {
    std::vector<Step> steps{step(GetParam())};
    for (int i = 1, rest = life; i < length; ++i, rest /= kAll) steps.push_back(step(rest % kAll));
    live(steps);
  }
}
INSTANTIATE_TEST_SUITE_P(First, StepsTest, testing::Range(0, kSteps));
