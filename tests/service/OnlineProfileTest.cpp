// Whatever happens to the connection, the player's profile and the service's copy of it agree in the end.
#include "rules/online/OnlineProfile.h"

#include "Server.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/TickManager.h"
#include "engine/texts/Text.h"
#include "platform/data/Json.h"
#include "rules/battle/Career.h"
#include "rules/challenge/ChallengeManager.h"
#include "rules/profile/Challenge.h"
#include "rules/profile/Items.h"
#include "rules/profile/Player.h"
#include "rules/profile/PlayerInitData.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Statistics.h"
#include "rules/profile/Ui.h"
#include "rules/profile/Versus.h"
#include "rules/rewards/SignInMonth.h"
#include "service/Connection.h"
#include "service/Online.h"
#include "service/Operator.h"
#include "service/Process.h"

using namespace online;
using base::Value;
using profile::Challenge, profile::Items, profile::Player, profile::Progress, profile::Statistics, profile::Versus;
using texts::Text;
using Connection = service::Connection;

namespace {

struct OnlineProfileTest : Online {
  void SetUp() override {
    Online::SetUp();
    client = registerPlayer("anna");
    client->initClient(0, 0, "here");
    client->transport = [this](
                            const Request& request, const Fields& fields, const Client::TransportCallback& callback) {
      phoneConnection.ask(*service, request, fields, callback);
    };
    openProfile();
  }
  void TearDown() override {
    profile::ui() = {};
    closeProfile();
    Online::TearDown();
  }

  void openProfile() {
    onlineProfile = base::make<OnlineProfile>(
        client, awaitAnswer([&](auto answer) { client->login("anna", "secret", answer); }).reply);
    int loaded = 0;
    onlineProfile->load([&](bool good) { loaded = good ? 1 : -1; });
    while (!loaded) platform::Loop::runOnce(10);
    if (loaded < 0) return closeProfile();
    Player::onlineUserData = onlineProfile;
    Player::open(0, "anna");
  }
  // Logs in as `name` on another device with a storage of its own, and returns the profile that is loaded there.
  base::Ref<OnlineProfile> loginElsewhere(const char* name) {
    auto other = player();
    Value reply = awaitAnswer([&](auto answer) { other->login(name, "secret", answer); }).reply;
    Value info = reply["account_info"];
    info.set("username", "elsewhere " + std::to_string(devices++));
    reply.set("account_info", info);
    auto loaded = base::make<OnlineProfile>(other, reply);
    loaded->load([](bool good) { EXPECT_TRUE(good); });
    runSeconds(1);
    return loaded;
  }
  // Leaves the phone, calls `use` while the player is logged in on a tablet with a storage of its own, and returns to
  // the phone.
  void onTablet(const std::function<void()>& use) {
    const std::filesystem::path storage = folder / "storage", phone = folder / "phone", tablet = folder / "tablet";
    auto swap = [&](auto& away, auto& here) {
      closeProfile();
      platform::Store::closeAll();  // as at the end of the program
      std::filesystem::rename(storage, away);
      if (std::filesystem::exists(here)) std::filesystem::rename(here, storage);
      phoneConnection = {};
      openProfile();
    };
    swap(phone, tablet);
    use();
    runSeconds(2);
    swap(tablet, phone);
    runSeconds(2);
  }
  void closeProfile() {
    Player::destroy();
    Player::onlineUserData = nullptr;
    if (onlineProfile) onlineProfile->clear();
    onlineProfile = nullptr;
  }
  static void runSeconds(int count) {
    for (int i = 0; i < count * 20; ++i) platform::Loop::runOnce(50);
  }
  static void playOn() {  // changes seven records in one iteration
    Player::addGold(6);
    EXPECT_EQ(Progress::upgradeTech(0, 1), Progress::UPGRADED);
    Player::addDiamond(1);
    Player::addGifts(1);
    Items::addItem(3, 1);
    Player::setPlayerGuide(Player::playerGuide() + 1);
    Progress::setStageLevel(0, 0, 3, true);
  }
  void expectAgreement() {
    Value rows =
        awaitAnswer([&](auto answer) { client->loadData("0,1,2,3,4,1000,1005,1008", answer); }).reply["data_list"];
    EXPECT_GT(rows.size(), 0u);
    for (auto& row : rows.items()) {
      const Value& record = Player::record(int(row.at(0).integer()));
      EXPECT_EQ(row.at(1).text(), record.isRecord() ? *platform::writeJson(record) : record.text());
    }
  }

  int bestScore() {
    Value ranks = awaitAnswer([&](auto answer) { client->getRanking(30000, 0, 0, 9, answer); }).reply["ranking_list"];
    return int(ranks.at(0).at(3).integer());
  }

  base::Ref<Client> client;
  base::Ref<OnlineProfile> onlineProfile;
  Connection phoneConnection;
  int devices = 0;
};

}  // namespace

TEST_F(OnlineProfileTest, UploadsSurviveLostConnections) {
  using enum Connection::State;
  const std::deque<Connection::State> failures[] = {
      {Cut},
      {RepliesLost},
      {Whole, Cut},
      {Whole, Whole, RepliesLost},
      {Cut, Cut, Cut, Cut, Cut},
      {RepliesLost, RepliesLost, RepliesLost, RepliesLost, RepliesLost},
      {RepliesLost, Whole, Cut, Whole, RepliesLost, Cut, Whole, Cut, RepliesLost, Whole, Cut}};
  int gifts = 0;
  for (const auto& next : failures) {
    phoneConnection.next = next;
    playOn();
    runSeconds(2);
    playOn();
    runSeconds(8);
    EXPECT_TRUE(client->isLogin());
    EXPECT_EQ(Player::gifts(), gifts += 2);
    expectAgreement();
  }
}

TEST_F(OnlineProfileTest, OfflineChangesAreUploadedAtTheNextLogin) {
  enum { Nothing, AnswerLost, AnotherService, NewAddress, Elsewhere };
  int points = 0;
  for (auto meanwhile : {Nothing, AnswerLost, AnotherService, NewAddress, Elsewhere}) {
    int before = Player::gifts();
    phoneConnection.state = Connection::Cut;
    playOn();
    runSeconds(10);
    EXPECT_FALSE(client->isLogin());
    playOn();
    onlineProfile->uploadScores(Player::STORAGE_KEY_VS_CHALLENGE_RANK_NEW, points += 100, 1);
    closeProfile();
    platform::Store::closeAll();    // as at the end of the program
    if (meanwhile == AnswerLost) {  // the program ends again, before the answer to a login arrives
      phoneConnection.state = Connection::RepliesLost;
      awaitAnswer([&](auto answer) { client->login("anna", "secret", answer); });
      restart();  // otherwise, the service would take the next login for a repetition of this one
    }
    if (meanwhile == AnotherService) {  // the service of `./run`, where another player may have the same name
      auto address = std::exchange(config::ConfigDynamic::GAME_SERVICE_URL, "http://127.0.0.1:8765");
      Value anna = Value::record({{"id", 7}, {"username", "anna"}});
      base::make<OnlineProfile>(player(), Value::record({{"account_info", anna}}))->load([](bool) {});
      config::ConfigDynamic::GAME_SERVICE_URL = address;
    }
    if (meanwhile == NewAddress) config::ConfigDynamic::GAME_SERVICE_URL = "https://moved.example";
    phoneConnection.state = Connection::Whole;
    if (meanwhile == Elsewhere) {  // playing on another device makes the pending changes void
      auto tablet = loginElsewhere("anna");
      tablet->save(Player::STORAGE_KEY_TYPE_GOLD, points);
      runSeconds(2);
    }
    openProfile();
    runSeconds(2);
    EXPECT_EQ(Player::gifts(), meanwhile == Elsewhere ? before : before + 2);
    EXPECT_EQ(onlineProfile->hasDiscardedProgress(), meanwhile == Elsewhere);
    EXPECT_EQ(bestScore(), meanwhile == Elsewhere ? points - 100 : points);
    expectAgreement();
  }
  for (bool isReported : {false, true}) {
    if (isReported) onlineProfile->clearDiscardNotice();
    closeProfile();
    openProfile();
    EXPECT_EQ(onlineProfile->hasDiscardedProgress(), !isReported);
  }
}

// Some records change without playing, for example when a new week begins or the player opens a help page. The other
// device uploads them, but that doesn't make the phone's pending changes void.
TEST_F(OnlineProfileTest, LookingAtAnotherDeviceKeepsPendingChanges) {
  constexpr double kWeek = 7 * 24 * 60 * 60 * 1000;
  struct Case {
    const char* what;
    bool isAnswerLost, playsThere;
    int won;
  };
  int page = 0;
  for (const Case& c :
       {Case{"looked at", false, false, 1},
        {"and the last answer lost", true, false, 2},
        {"played on", false, true, 0},
        {"played on, and the last answer lost", true, true, 1},
        {"looked at again", false, false, 1}}) {
    SCOPED_TRACE(c.what);
    int before = Player::gifts();
    runSeconds(2);
    if (c.isAnswerLost) {
      Versus::set(Versus::LastRestoreTime, profile::Calendar::milliseconds());
      runSeconds(2);
      phoneConnection.state = Connection::RepliesLost;
      playOn();
      runSeconds(2);
    }
    phoneConnection.state = Connection::Cut;
    playOn();
    battle::PlayerCareer().saveRun(100, 0, 5, 0);
    runSeconds(2);
    platform::Clock::step(kWeek);
    onTablet([&] {
      Statistics::addGamePlayedCount();
      Progress::openHelp(++page);
      Progress::setStageOpenIndex(page);
      Versus::setPVPSceneShowID(10000 + page);
      challenge::ChallengeManager::setChallengeItemSelected(page, true);
      {
        Player::MinorChange choice;
        Player::change(Player::STORAGE_KEY_TYPE_CURRENT_DIFFICULTY_MODE, [](Value& mode) { mode = 1; });
      }
      battle::PlayerCareer().onBattleLeft({.highestCombos = page});
      Progress::setFlag("seen");
      runSeconds(2);
      platform::Clock::step(kWeek);
      Challenge::startWeek();
      Versus::startWeek();
      if (c.playsThere) Player::addGold(1);
      runSeconds(2);
      phoneConnection.state = Connection::Cut;
      Progress::setFlag(c.what);
    });
    EXPECT_EQ(Player::gifts(), before + c.won);
    EXPECT_EQ(onlineProfile->hasDiscardedProgress(), c.playsThere);
    onlineProfile->clearDiscardNotice();
    EXPECT_TRUE(Progress::isHelpOpen(page));
    expectAgreement();
  }
}

// The service may have lost the account's records, or been restored from a copy that the operator made earlier.
TEST_F(OnlineProfileTest, PlayerIsToldIfTheServiceHasLostProgress) {
  const auto data = folder / "service.db", copy = folder / "copy.db";
  for (bool isNew : {false, true}) {
    SCOPED_TRACE(isNew);
    service = nullptr;
    std::filesystem::copy(data, copy);
    restart();
    for (int times = 0; times < 2; ++times) {
      closeProfile();
      openProfile();
      EXPECT_FALSE(onlineProfile->hasDiscardedProgress());
      playOn();
      runSeconds(2);
    }
    closeProfile();
    platform::Store::closeAll();
    service = nullptr;
    std::filesystem::remove(data);
    if (!isNew) std::filesystem::rename(copy, data);
    restart();
    if (isNew) registerPlayer("anna");
    openProfile();
    EXPECT_TRUE(onlineProfile->hasDiscardedProgress());
    onlineProfile->clearDiscardNotice();
    EXPECT_EQ(Player::gifts(), 0);
  }
}

// After the copy was made, the phone has logged in and was offline. It must not overwrite what the player has won on
// the tablet since the copy was restored.
TEST_F(OnlineProfileTest, RestoredCopyKeepsNewerProgress) {
  const auto data = folder / "service.db", copy = folder / "copy.db";
  playOn();
  runSeconds(2);
  service::copyData(data, copy);
  auto loginAgain = [this] {
    closeProfile();
    openProfile();
  };
  loginAgain();
  loginAgain();
  phoneConnection.state = Connection::Cut;
  playOn();
  runSeconds(2);
  service = nullptr;
  service::restoreData(copy, data);
  restart();
  onTablet([&] {
    Player::addGifts(10);
    runSeconds(2);
    loginAgain();
  });
  EXPECT_EQ(Player::gifts(), 11);
  EXPECT_TRUE(onlineProfile->hasDiscardedProgress());
  expectAgreement();
}

// An operator looks for the right copy: first an old one, then a newer one, then the old one again.
TEST_F(OnlineProfileTest, OfflineProgressSurvivesSeveralRestoredCopies) {
  const auto data = folder / "service.db", older = folder / "older.db", newer = folder / "newer.db";
  playOn();
  runSeconds(2);
  auto restore = [&](const std::filesystem::path& copy) {
    service = nullptr;
    service::restoreData(copy, data);
    restart();
    closeProfile();
    openProfile();
    runSeconds(2);
  };
  service::copyData(data, older);
  restore(older);
  service::copyData(data, newer);
  restore(newer);
  phoneConnection.state = Connection::Cut;
  playOn();
  runSeconds(2);
  phoneConnection.state = Connection::Whole;
  restore(older);
  EXPECT_FALSE(onlineProfile->hasDiscardedProgress());
  expectAgreement();
}

// The player goes on playing offline, for example in a tunnel, and gets only one message about that.
TEST_F(OnlineProfileTest, FiveMinutesOfflineLoseNothing) {
  std::string messages;
  profile::ui().toast = [&](const std::string& text) { messages += text + '\n'; };
  client->requestConfig(600, 5, 1000);
  int points = 0;
  for (auto silence : {Connection::Cut, Connection::RepliesLost}) {
    messages.clear();
    phoneConnection.state = silence;
    playOn();
    Player::setStoreInfo("orders " + std::to_string(silence));
    Statistics::addGamePlayedCount();
    Statistics::addAchievementInfo(silence, true);
    Progress::openHelp(silence);
    onlineProfile->uploadScores(Player::STORAGE_KEY_VS_CHALLENGE_RANK_NEW, points += 100, 1);
    core::TickManager::instance().pause(core::TickManager::Background);
    int tries = client->uploadCount();
    runSeconds(100);
    EXPECT_NEAR(client->uploadCount() - tries, 12, 3);
    core::TickManager::instance().resume(core::TickManager::Background);
    std::string result;
    Player::deal(scope, [] { Player::addDiamond(-1); }, [&](bool made) { result += made ? "made" : "failed"; });
    runSeconds(200);
    EXPECT_EQ(result, "failed");
    EXPECT_EQ(messages, Text::TEXT_ONLINE_LINE_AWAY + '\n' + Text::TEXT_NEED_NETWORK_TIPS + '\n');
    EXPECT_TRUE(client->isLogin());
    phoneConnection.state = Connection::Whole;
    runSeconds(3);
    expectAgreement();
    EXPECT_EQ(bestScore(), points);
  }
}

TEST_F(OnlineProfileTest, PurchaseThatLosesItsConnectionBringsOneMessage) {
  std::string messages;
  profile::ui().toast = [&](const std::string& text) { messages += text + '\n'; };
  phoneConnection.state = Connection::Cut;
  Player::deal(scope, [] { Player::addDiamond(-1); }, {});
  runSeconds(60);
  EXPECT_EQ(messages, Text::TEXT_NEED_NETWORK_TIPS + '\n');
}

// If anything but the game has changed the pending uploads on disk, all of them are dropped. Otherwise a player could
// undo the price of a purchase and keep the goods.
TEST_F(OnlineProfileTest, PendingChangesAreDroppedIfTheFileWasEdited) {
  namespace fs = std::filesystem;
  const fs::path storage = folder / "storage", before = folder / "before", copy = folder / "copy";
  auto store = [] { return Player::accountStore("anna"); };
  auto replace = [](const fs::path& from, const fs::path& to) {
    fs::remove_all(to);
    fs::copy(from, to, fs::copy_options::recursive);
  };
  enum { Current, Copy, CopyBeforeOneUpload, SecondCopy };
  struct Case {
    const char* what;
    int storageUsed;
    std::function<void()> edit;
    int diamonds, badges;
  } cases[] = {
      {"untouched", Current, [] {}, 20, 1},
      {"more diamonds", Current, [&] { store()->set("unsaved 1", "9999"); }, 50, 0},
      {"the price taken back", Current, [&] { store()->set("unsaved 1", {}); }, 50, 0},
      {"an old copy", Copy, [] {}, 5, 1},
      {"an old copy with the newest revision", Copy,
       [&] {
         auto revisions = service::Database(folder / "service.db").row("select newer from word");
         store()->set("word", revisions.at(0));
       },
       5, 1},
      {"an old copy, made before the pending changes were uploaded together with later ones", CopyBeforeOneUpload,
       [] {}, 5, 1},
      {"an old copy, after an older one was played on", SecondCopy, [] {}, 5, 0}};
  for (const Case& c : cases) {
    SCOPED_TRACE(c.what);
    Player::setDiamond(50);
    int badges = Items::getItemCount(7);
    runSeconds(2);
    replace(storage, before);
    phoneConnection.state = Connection::Cut;
    Player::addDiamond(-30);
    Items::addItem(7, 1);
    runSeconds(2);
    replace(storage, copy);
    if (c.storageUsed == CopyBeforeOneUpload) Player::setDiamond(5);
    if (c.storageUsed == SecondCopy) {
      closeProfile();
      platform::Store::closeAll();  // as at the end of the program
      replace(before, storage);
    }
    phoneConnection = {};
    if (c.storageUsed == SecondCopy) openProfile();
    if (c.storageUsed != Current) {
      runSeconds(2);
      Player::setDiamond(5);
      runSeconds(2);
    }
    closeProfile();
    platform::Store::closeAll();
    if (c.storageUsed != Current) replace(copy, storage);
    c.edit();
    platform::Store::closeAll();
    phoneConnection = {};
    openProfile();
    runSeconds(2);
    EXPECT_EQ(Player::diamond(), c.diamonds);
    EXPECT_EQ(Items::getItemCount(7), badges + c.badges);
    expectAgreement();
  }
}

TEST_F(OnlineProfileTest, PurchaseSucceedsOrFailsOnBothSides) {
  using enum Connection::State;
  struct Case {
    const char* what;
    std::deque<Connection::State> next;
    Connection::State then;
    bool made;
    std::size_t orders = 0;  // length of another record in the purchase, which may be too long for the service
    bool changes = false;    // one of the purchase's records changes again before the answer
    bool isRefused = false;  // once `next` is used up, the service refuses all requests
  };
  const Case cases[] = {
      {"all requests are answered", {}, Whole, true},
      {"an earlier change needs a second try", {Cut, Whole}, Whole, true},
      {"one answer lost", {Whole, RepliesLost}, Whole, true},
      {"one answer lost, and a new change", {Whole, RepliesLost}, Whole, true, 0, true},
      {"four answers lost", {Whole, RepliesLost, RepliesLost, RepliesLost, RepliesLost}, Whole, true},
      {"five answers lost", {Whole, RepliesLost, RepliesLost, RepliesLost, RepliesLost, RepliesLost}, Whole, false},
      {"refused", {}, Whole, false, 300'000},
      {"one answer lost, and refused as too fast", {Whole, RepliesLost}, Whole, false, 0, false, true},
      {"offline", {}, Cut, false},
      {"no answers", {}, RepliesLost, false}};
  auto usualTransport = client->transport;
  for (const Case& c : cases) {
    SCOPED_TRACE(c.what);
    Player::setDiamond(50);
    runSeconds(2);
    Player::addDiamond(-1);  // not uploaded yet
    int before = Items::getItemCount(7);
    phoneConnection.next = c.next;
    phoneConnection.state = c.then;
    if (c.isRefused)
      client->transport = [&](const Request& request, const Fields& fields, const Client::TransportCallback& callback) {
        if (phoneConnection.next.empty()) return callback(xxteaEncode(R"({"result":"Not so fast!"})"));
        usualTransport(request, fields, callback);
      };
    std::string result;
    Player::deal(
        scope,
        [&] {
          Player::addDiamond(-30);
          Items::addItem(7, 1);
          if (c.orders) Player::setStoreInfo(std::string(c.orders, 'x'));
        },
        [&](bool made) { result += made ? "made" : "failed"; });
    platform::Loop::runOnce(50);
    platform::Loop::runOnce(50);
    if (c.changes) Items::addItem(3, 1);
    runSeconds(7);
    EXPECT_EQ(result, c.made ? "made" : "failed");
    EXPECT_EQ(Player::diamond(), c.made ? 19 : 49);
    EXPECT_EQ(Items::getItemCount(7), before + c.made);
    phoneConnection = {};
    client->transport = usualTransport;
    if (!client->isLogin()) {
      closeProfile();
      openProfile();
    }
    runSeconds(3);
    EXPECT_EQ(Player::diamond() == 19, Items::getItemCount(7) == before + 1);
    expectAgreement();
  }
}

// A purchase blocks the game until it is answered. So if the first one failed because we are offline, the next one must
// fail immediately.
TEST_F(OnlineProfileTest, PurchaseFailsImmediatelyWhileOffline) {
  client->requestConfig(600, 5, 1000);
  auto usualTransport = client->transport;
  auto hang = [this](const Request& request, const Fields&, const Client::TransportCallback& callback) {
    platform::Timers::set(scope, request.timeout, [callback] { callback({}); });
  };
  for (bool hangs : {false, true}) {
    SCOPED_TRACE(hangs);
    Player::setDiamond(50);
    runSeconds(2);
    phoneConnection.state = Connection::RepliesLost;
    if (hangs) client->transport = hang;
    for (int purchase : {1, 2}) {
      std::string result;
      Player::deal(scope, [] { Player::addDiamond(-1); }, [&](bool made) { result += made ? "made" : "failed"; });
      if (purchase == 1) runSeconds(hangs ? 14 : 6);  // until we know that we are offline
      EXPECT_EQ(result, "failed") << purchase;
    }
    phoneConnection = {};
    client->transport = usualTransport;
    runSeconds(10);
    EXPECT_EQ(Player::diamond(), 50);
    expectAgreement();
  }
}

TEST_F(OnlineProfileTest, PurchaseFailsIfItIsNeverAnswered) {
  runSeconds(2);
  client->transport = [](auto&&...) {};
  std::string result;
  Player::deal(scope, [] { Player::addDiamond(-1); }, [&](bool made) { result += made ? "made" : "failed"; });
  runSeconds(22);
  EXPECT_EQ(result, "failed");
}

// The first upload of a score hangs, and a second one succeeds. The timeout of the first comes long after that, and
// must not count as a sign that we are offline. Otherwise the purchase would fail after one lost request instead of
// trying again.
TEST_F(OnlineProfileTest, LateTimeoutDoesntCountAsOffline) {
  auto usualTransport = client->transport;
  client->transport = [&](const Request& request, const Fields&, const Client::TransportCallback& callback) {
    platform::Timers::set(scope, request.timeout, [callback] { callback({}); });
  };
  onlineProfile->uploadScores(Player::STORAGE_KEY_VS_CHALLENGE_RANK_NEW, 100, 1);
  platform::Loop::runOnce(50);
  client->transport = usualTransport;
  runSeconds(20);
  EXPECT_FALSE(onlineProfile->hasPendingChanges());
  phoneConnection.next = {Connection::Cut};
  std::string result;
  Player::deal(scope, [] { Player::addGold(1); }, [&](bool made) { result += made ? "made" : "failed"; });
  runSeconds(5);
  EXPECT_EQ(result, "made");
}

TEST_F(OnlineProfileTest, LoginOnAnotherDeviceEndsTheSession) {
  playOn();
  runSeconds(2);
  auto tablet = loginElsewhere("anna");
  EXPECT_EQ(tablet->record(Player::STORAGE_KEY_TYPE_GIFTS), Value(1));
  tablet->save(Player::STORAGE_KEY_TYPE_DIAMOND, 7);
  playOn();  // is lost, because the login on the tablet has logged this device out
  runSeconds(3);
  EXPECT_FALSE(client->isLogin());
  closeProfile();
  openProfile();
  EXPECT_EQ(Player::diamond(), 7);
  EXPECT_EQ(Player::gifts(), 1);
  tablet->save(Player::STORAGE_KEY_TYPE_DIAMOND, 3);
  runSeconds(3);
  expectAgreement();
}

// If loading succeeded, nothing that the player wins would be uploaded, and the player would learn of that only at the
// next login.
TEST_F(OnlineProfileTest, LoadingFailsAfterALoginElsewhere) {
  std::function<void()> arrive;
  client->transport = [&, usualTransport = client->transport](
                          const auto& request, const Fields& fields, const auto& callback) {
    if (request.path != kLoadData.path) return usualTransport(request, fields, callback);
    usualTransport(request, fields, [&, callback](const auto& body) { arrive = [=] { callback(body); }; });
  };
  std::optional<bool> loaded;
  onlineProfile->load([&](bool good) { loaded = good; });
  runSeconds(1);
  loginElsewhere("anna");
  EXPECT_EQ(awaitAnswer([&](auto answer) { client->getAccountRand(answer); }).result(), "TOKEN_ERROR");
  arrive();
  EXPECT_EQ(loaded, false);
}

TEST_F(OnlineProfileTest, ProfilesOfTwoAccountsStaySeparate) {
  registerPlayer("bert");
  auto bert = loginElsewhere("bert");
  playOn();
  bert->save(Player::STORAGE_KEY_TYPE_GIFTS, 5);
  runSeconds(2);
  EXPECT_TRUE(client->isLogin());
  EXPECT_EQ(bert->record(Player::STORAGE_KEY_TYPE_GIFTS), Value(5));
  EXPECT_EQ(Player::gifts(), 1);
  expectAgreement();
  EXPECT_EQ(loginElsewhere("bert")->record(Player::STORAGE_KEY_TYPE_GIFTS), Value(5));
}

// The program ends after the service has accepted the purchase, but before the answer arrives.
TEST_F(OnlineProfileTest, AcceptedPurchaseSurvivesTheEndOfTheGame) {
  Player::setDiamond(50);
  runSeconds(2);
  phoneConnection.state = Connection::RepliesLost;
  Player::deal(
      scope,
      [] {
        Player::addDiamond(-30);
        Items::addItem(7, 1);
      },
      {});
  platform::Loop::runOnce(10);
  Player::addDiamond(1);
  closeProfile();
  phoneConnection = {};
  openProfile();
  EXPECT_EQ(Player::diamond(), 20);
  EXPECT_EQ(Items::getItemCount(7), 1);
}

// At first, the service is too busy to accept uploads. That must not lose anything, and all records of the win must
// arrive together.
TEST_F(OnlineProfileTest, WinIsUploadedAsAWhole) {
  runSeconds(2);
  auto usualTransport = client->transport;
  client->transport = [](const Request&, const Fields&, const Client::TransportCallback& callback) {
    callback(xxteaEncode(R"({"result":"Too fast!","reason":"TOO_FAST"})"));
  };
  onlineProfile->uploadScores(Player::STORAGE_KEY_VS_CHALLENGE_RANK_NEW, 100, 1);
  runSeconds(8);
  playOn();
  runSeconds(2);
  client->transport = usualTransport;
  phoneConnection = {Connection::Cut, {Connection::Whole}};
  runSeconds(3);
  auto tablet = loginElsewhere("anna");
  EXPECT_EQ(tablet->record(Player::STORAGE_KEY_TYPE_GOLD), Value(5));
  EXPECT_EQ(tablet->record(Player::STORAGE_KEY_TYPE_GIFTS), Value(1));
  closeProfile();
  phoneConnection = {};
  openProfile();
  runSeconds(2);
  EXPECT_EQ(bestScore(), 100);
}

// The run ends while other changes wait for their upload, because the last upload hung.
TEST_F(OnlineProfileTest, ChallengeRunIsUploadedAsAWhole) {
  auto usualTransport = client->transport;
  client->transport = [this](const Request& request, const Fields&, const Client::TransportCallback& callback) {
    platform::Timers::set(scope, request.timeout, [callback] { callback({}); });
  };
  playOn();
  while (!phoneConnection.next.empty() || client->uploadCount() == 0) platform::Loop::runOnce(50);
  platform::Loop::runOnce(kUploadTimeout / 2);
  int uploads = 0;
  client->transport = [&](const Request& request, const Fields& fields, const Client::TransportCallback& callback) {
    auto records = platform::parseJson(field(fields, "data_list")).value_or(Value());
    if (const Value& text = records[std::to_string(Player::STORAGE_KEY_TYPE_VS_OPEN)]) {
      Value run = *platform::parseJson(text.text());
      EXPECT_TRUE(run["30000"]);            // the score
      EXPECT_GT(run["9998"].integer(), 0);  // the experience
      ++uploads;
    }
    usualTransport(request, fields, callback);
  };
  platform::Loop::runOnce(50);
  battle::PlayerCareer().saveRun(100, 0, 5, 0);
  runSeconds(2);
  EXPECT_EQ(uploads, 1);
  client->transport = usualTransport;
}

// The points of a run are uploaded with the profile, but the separate upload of the score for the ranking fails. The
// next device that opens the profile uploads the score.
TEST_F(OnlineProfileTest, ScoresInTheProfileReachTheRanking) {
  auto usualTransport = client->transport;
  client->transport = [&](const Request& request, const Fields& fields, const Client::TransportCallback& callback) {
    if (request.path == kSaveNumeric.path) return callback({});
    usualTransport(request, fields, callback);
  };
  battle::PlayerCareer().saveRun(100, 0, 5, 0);
  runSeconds(2);
  onTablet([&] {
    client->transport = usualTransport;
    playOn();
  });
  EXPECT_EQ(bestScore(), 5);
}

// The service has accepted the purchase, but the answer doesn't come. Meanwhile the player logs in on a tablet, and the
// phone learns of that from the answer to another request.
TEST_F(OnlineProfileTest, PurchaseInterruptedByALoginElsewhereIsUndone) {
  Player::setDiamond(50);
  runSeconds(2);
  auto usualTransport = client->transport;
  client->transport = [&](const Request& request, const Fields& fields, const Client::TransportCallback& callback) {
    if (request.path != kSaveDataList.path) return usualTransport(request, fields, callback);
    service->ask(request.path, fields, [](const auto&) {});
  };
  std::string result;
  Player::deal(scope, [] { Player::addDiamond(-30); }, [&](bool made) { result += made ? "made" : "failed"; });
  runSeconds(1);
  EXPECT_EQ(loginElsewhere("anna")->record(Player::STORAGE_KEY_TYPE_DIAMOND), Value(20));
  EXPECT_EQ(awaitAnswer([&](auto answer) { client->getAccountRand(answer); }).result(), "TOKEN_ERROR");
  EXPECT_EQ(result, "failed");
  client->transport = usualTransport;
  closeProfile();
  openProfile();
  runSeconds(2);
  EXPECT_EQ(Player::diamond(), 50);
  expectAgreement();
}

// If only some records were restored, another device could find the price refunded and the goods still there.
TEST_F(OnlineProfileTest, FailedPurchaseIsUndoneAsAWhole) {
  Player::setDiamond(50);
  runSeconds(2);
  int before = Items::getItemCount(7);
  phoneConnection = {Connection::Cut, std::deque(5, Connection::RepliesLost)};
  Player::deal(
      scope,
      [] {
        Player::addDiamond(-30);
        Items::addItem(7, 1);
      },
      {});
  runSeconds(5);
  closeProfile();
  phoneConnection = {};
  openProfile();
  phoneConnection.next = {Connection::Whole, Connection::Cut};
  runSeconds(1);
  auto tablet = loginElsewhere("anna");
  EXPECT_EQ(tablet->record(Player::STORAGE_KEY_TYPE_DIAMOND), Value(50));
  EXPECT_EQ(tablet->record(Player::STORAGE_KEY_TYPE_ITEMINFOS)["7"].integer(), before);
}

// An upload that hangs is sent again. The first copy may then arrive after newer uploads.
TEST_F(OnlineProfileTest, LateUploadDoesntReplaceNewerOnes) {
  auto usualTransport = client->transport;
  std::function<void()> arrive;
  client->transport = [&](const Request& request, const Fields& fields, const Client::TransportCallback& callback) {
    if (arrive) return usualTransport(request, fields, callback);
    arrive = [&, request, fields] { service->ask(request.path, fields, [](auto) {}); };
    callback({});
  };
  auto buy = [] {
    Player::addDiamond(-30);
    Items::addItem(7, 1);
  };
  for (bool isPurchase : {false, true}) {
    SCOPED_TRACE(isPurchase);
    arrive = nullptr;
    if (isPurchase)
      Player::deal(scope, buy, {});
    else
      Player::setDiamond(50);
    runSeconds(2);
    Player::addDiamond(-1);
    runSeconds(2);
    arrive();
    runSeconds(1);
    expectAgreement();
  }
  EXPECT_EQ(Player::diamond(), 18);
}

// Leaving the game sends unanswered changes once more, so that several answers to the same changes may arrive.
TEST_F(OnlineProfileTest, LateAnswerDoesntConfirmNewerChanges) {
  runSeconds(2);
  std::deque<std::function<void()>> delayedAnswers;
  auto usualTransport = client->transport;
  auto delayAnswers = [&](const Request& request, const Fields& fields, const Client::TransportCallback& callback) {
    usualTransport(
        request, fields, [&, callback](const auto& body) { delayedAnswers.push_back([=] { callback(body); }); });
  };
  client->transport = delayAnswers;
  playOn();
  while (delayedAnswers.empty()) platform::Loop::runOnce(50);
  for (int leaving = 0; leaving < 2; ++leaving) onlineProfile->saveAllChangedData();
  while (delayedAnswers.size() < 3) platform::Loop::runOnce(50);
  client->transport = usualTransport;
  delayedAnswers[0]();
  for (int newer : {1, 2, 3}) {
    playOn();
    if (newer == 2) delayedAnswers[1]();
    runSeconds(2);
    expectAgreement();
  }
  delayedAnswers[2]();  // this answer has an old revision, which must not replace the newest one
  phoneConnection.state = Connection::Cut;
  playOn();
  closeProfile();
  phoneConnection = {};
  openProfile();
  EXPECT_FALSE(onlineProfile->hasDiscardedProgress());
  EXPECT_EQ(Player::gifts(), 5);
}

// The phone gets no answer when the player takes an award, so it will undo that with its next upload. Before that
// upload, the player looks at the tablet, where the award still counts as taken. The tablet must not report this to the
// service's calendar, or the player could never take the award again.
TEST_F(OnlineProfileTest, UndoneAwardCanBeTakenAgain) {
  constexpr int kGifts = 3;
  tables::SignInAwardDataManager::SIGN_IN_EVERY_DAY_AWARD_DICT[1].awardsGifts = kGifts;
  client = &Client::getInstance();
  client->transport = [this](const auto& request, const auto&... asked) {
    phoneConnection.ask(*service, request, asked...);
  };
  closeProfile();
  openProfile();
  runSeconds(2);
  auto calendar = [this] {
    base::Ref<rewards::SignInMonth> found;
    rewards::SignInMonth::load(scope, [&](const auto& month) { found = month; });
    runSeconds(1);
    return found;
  };
  auto month = calendar();
  phoneConnection = {Connection::Cut, {Connection::RepliesLost}};
  month->signIn(scope, [](bool) {});
  runSeconds(30);
  onTablet([&] { EXPECT_TRUE(calendar()->isTodaySigned()); });
  EXPECT_EQ(Player::gifts(), 0);
  calendar()->signIn(scope, [](bool good) { EXPECT_TRUE(good); });
  runSeconds(2);
  EXPECT_EQ(Player::gifts(), kGifts);
  onTablet([&] { EXPECT_TRUE(calendar()->isTodaySigned()); });
  tables::SignInAwardDataManager::recycle();
  client = nullptr;
  Client::destroy();
}

TEST_F(OnlineProfileTest, RecordThatIsRefusedTooOftenEndsTheSession) {
  for (int times = 0; times < 2; ++times) {  // refusals before an upload that was accepted don't count
    Player::setStoreInfo(std::string(300'000, 'x'));
    runSeconds(40);
    Player::setStoreInfo("short");
    runSeconds(3);
  }
  std::string result;
  int messages = 0;
  profile::ui().toast = [&](auto&) { ++messages; };
  core::GlobalEventManager::add(
      client.get(), OnlineProfile::SYNC_SAVE_FAILED_LOGOUT, {scope, [&](const std::string& text) { result = text; }});
  Player::setStoreInfo(std::string(300'000, 'x'));
  Player::addGold(5);
  runSeconds(58);
  EXPECT_EQ(result, "");
  EXPECT_EQ(messages, 1);
  runSeconds(3);
  EXPECT_TRUE(result.starts_with("save recharge infos error")) << result;
  expectAgreement();  // the other records are still uploaded
  core::MasterEventManager::clearHeap(client.get());
}

// Otherwise, the player could never log out again.
TEST_F(OnlineProfileTest, ScoreThatIsRefusedTooOftenIsDropped) {
  client->transport = [this](const Request& request, const auto& fields, const auto& callback) {
    if (request.path == kSaveNumeric.path) return callback(xxteaEncode(R"({"result":"Not valid"})"));
    phoneConnection.ask(*service, request, fields, callback);
  };
  onlineProfile->uploadScores(Player::STORAGE_KEY_VS_CHALLENGE_RANK_NEW, 100, 1);
  EXPECT_TRUE(onlineProfile->hasPendingChanges());
  runSeconds(10);
  EXPECT_FALSE(onlineProfile->hasPendingChanges());
}

TEST_F(OnlineProfileTest, ReadsRecordsInUnusualForms) {
  auto stored = [&](int key, const char* text) {
    EXPECT_EQ(awaitAnswer([&](auto answer) { client->saveData(key, text, answer); }).code, 1);
  };
  closeProfile();
  stored(0, "abc");
  stored(100, "99999999999");
  stored(1005, "4.0");
  stored(3, "");
  openProfile();
  EXPECT_EQ(Player::gifts(), 4);
  EXPECT_EQ(Player::gold(), 0);
  EXPECT_EQ(onlineProfile->record(100), Value(2147483647));
  EXPECT_EQ(Items::getItemCount(0), 1);
  EXPECT_EQ(Player::diamond(), 20);  // never saved, so it has the initial value
  closeProfile();
  service::Database(folder / "service.db").run("update record set value = '{\"0\":1' where key = 3");
  openProfile();
  EXPECT_FALSE(onlineProfile);  // the login fails, so that nothing overwrites the record, which could still be repaired
}

// An upload must be noted on disk before it reaches the service. Otherwise the service's data would seem to come from
// another device after a kill.
TEST_F(OnlineProfileTest, KillDuringAnUploadLosesNothing) {
  namespace fs = std::filesystem;
  const fs::path storage = folder / "storage", killed = folder / "killed";
  bool isAnswered = false;
  Server server;
  server.answer([&](const std::string&) {
    if (!fs::exists(killed)) fs::copy(storage, killed, fs::copy_options::recursive);
    return "";
  });
  playOn();
  auto usualTransport = client->transport;
  client->transport = [&](const Request& request, const Fields& fields, const Client::TransportCallback& callback) {
    platform::Request::start(scope, server.url, [=, &isAnswered](const platform::Response&) {
      usualTransport(request, fields, callback);
      isAnswered = true;
    });
  };
  {
    platform::Store::BatchWrite batch;  // as in the main loop, where events such as leaving the game are handled
    onlineProfile->saveAllChangedData();
    for (int i = 0; i < 20; ++i) deliverAndSleep();
  }
  while (!isAnswered) deliverAndSleep();
  client->transport = usualTransport;
  closeProfile();
  platform::Store::closeAll();
  fs::remove_all(storage);
  fs::rename(killed, storage);
  openProfile();
  EXPECT_FALSE(onlineProfile->hasDiscardedProgress());
}

// The service refuses all requests of a game that is too old.
TEST_F(OnlineProfileTest, ProgressOfAnOlderGameIsUploadedAfterItsUpdate) {
  auto usualTransport = client->transport;
  client->transport = [&](const Request& request, Fields fields, const Client::TransportCallback& callback) {
    for (auto& [name, value] : fields)
      if (name == "sign") value = "signed by the rule of an older game";
    usualTransport(request, fields, callback);
  };
  battle::PlayerCareer().saveRun(100, 0, 5, 0);
  playOn();
  const int gold = Player::gold();
  runSeconds(100);
  closeProfile();
  platform::Store::closeAll();
  client->transport = usualTransport;
  openProfile();
  runSeconds(3);
  EXPECT_EQ(Player::gold(), gold);
  expectAgreement();
  EXPECT_EQ(bestScore(), 5);
}
