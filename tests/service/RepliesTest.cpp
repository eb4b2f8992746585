// A hostile or broken service may send anything. The game must survive that, and must still be able to save.
#include "base/Log.h"
#include "rules/battle/Career.h"
#include "rules/challenge/Ranking.h"
#include "rules/online/OnlineProfile.h"
#include "rules/profile/Challenge.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Items.h"
#include "rules/profile/PlayerInitData.h"
#include "rules/profile/Versus.h"
#include "rules/rewards/SignInMonth.h"
#include "rules/versus/Vary.h"
#include "service/Online.h"

using namespace online;
using base::Value;
using profile::Player;

namespace {

// First, the game plays with the real service, and the test keeps its replies. Then the game gets the same replies
// again, but one of them is different.
struct RepliesTest : Online {
  void SetUp() override {
    Online::SetUp();
    Client::gameTransport() =
        [this](const Request& request, const Fields& fields, const Client::TransportCallback& callback) {
          connection.ask(*service, request, fields, [this, request, callback](const std::optional<std::string>& body) {
            if (body && !(request.flags & Plain)) valid[request.path] = *platform::parseJson(*xxteaDecode(*body));
            callback(body);
          });
        };
    registerPlayer("anna");
    EXPECT_TRUE(play());  // saves the first records
    EXPECT_TRUE(play());
    Client::gameTransport() = [this](const Request& request, const Fields&, const Client::TransportCallback& callback) {
      const Value& reply = request.path == oddPath ? oddReply : valid[request.path];
      auto body = xxteaEncode(platform::writeJson(reply).value());
      platform::Timers::set(base::Scope::program(), 0, [=] { callback(body); });
    };
  }
  void TearDown() override {
    Client::gameTransport() = nullptr;
    Online::TearDown();
  }
  static void runFrames(int count) {
    for (int i = 0; i < count; ++i) platform::Loop::runOnce(100);
  }

  // Logs in and uses everything that asks the service. Returns whether the profile could be opened.
  bool play() {
    platform::Store::BatchWrite batch;  // saves only once, at the end
    base::Ref<Client> client = &Client::getInstance();
    client->heartbeatConfig(1000, true);
    Value login;
    client->login("anna", "secret", {scope, [&](int, const Value& reply) { login = reply; }});
    for (int i = 0; i < 100 && !login; ++i) platform::Loop::runOnce(10);
    auto account = base::make<OnlineProfile>(client, login);
    bool isLoaded = false;
    account->load([&](bool good) { isLoaded = good; });
    runFrames(2);
    if (isLoaded) {
      Player::onlineUserData = account;
      Player::open(0, account->accountName());
      useEverything(client);
      Player::destroy();
      Player::onlineUserData = nullptr;
    }
    account->clear();
    EXPECT_LT(profile::Calendar::getServerTime(), 253'402'300'800) << "later than the year 9999";
    Client::destroy();
    return isLoaded;
  }
  void useEverything(const base::Ref<Client>& client) {
    challenge::Ranking ranking(challenge::Ranking::kVersusTotal, 6, client);
    ranking.showEverybody();
    rewards::SignInMonth::load(scope, [this](const base::Ref<rewards::SignInMonth>& month) {
      if (month) month->signIn(scope, [](bool) {});
    });
    Player::addGold(5);
    Player::deal(scope, [] { Player::addDiamond(1); }, [](bool) {});
    profile::EnergyManager::getInstance().reduceEnergyPoints();
    battle::PlayerCareer().saveRun(100, 0, 5, 0);
    runFrames(12);
    ranking.turnTo(ranking.lastPage());
    profile::Versus::startWeek();
    profile::Challenge::startWeek();
    runFrames(2);
  }

  // Plays once for each variant of the reply to this request, and then again with the valid reply.
  void tryVariants(std::string_view path, const Value& reply, const std::function<Value(const Value&)>& wrap) {
    oddPath = path;
    vary(reply, [&](const Value& variant) {
      oddReply = wrap(variant);
      SCOPED_TRACE(*platform::writeJson(oddReply));
      play();
      EXPECT_TRUE(platform::Store::canSave());
      oddReply = valid[path];
      EXPECT_TRUE(play());
    });
  }

  std::map<std::string_view, Value> valid;  // by path
  std::string_view oddPath;
  Value oddReply;
};

}  // namespace

TEST_F(RepliesTest, OddValuesInAnyFieldDoNoHarm) {
  for (const auto& [path, reply] : std::map(valid))
    if (path != kLoadData.path) tryVariants(path, reply, [](const Value& variant) { return variant; });
}

TEST_F(RepliesTest, OddValuesInAnyRecordDoNoHarm) {
  const Value reply = valid[kLoadData.path], rows = reply["data_list"];
  for (std::size_t row = 0; row < rows.size(); ++row) {
    auto record = platform::parseJson(rows.at(row).at(1).text());
    tryVariants(kLoadData.path, *record, [&](const Value& variant) {
      Value odd = reply, oddRows = rows, oddRow = rows.at(row);
      oddRow.set(1, *platform::writeJson(variant));
      oddRows.set(row, oddRow);
      odd.set("data_list", oddRows);
      return odd;
    });
  }
}
