// Tests the networks whose client comes with the device. One simulated client is used for all of them.
#include "Server.h"
#include "game/social/SocialGame.h"
#include "platform/data/Json.h"

using namespace social;

namespace {

struct DeviceClient : ISns {
  void login(Callback told) override {
    in = true;
    tell(told, 1);
  }
  bool remembers() const override { return isRemembered; }
  bool isLoggedIn() const override { return in; }
  std::string getAccessToken() const override { return who; }
  void logout(Callback told) override {
    in = false;
    tell(told, 1);
  }
  void getProfile(Callback told) override {
    if (late) return void(*late = std::move(told));
    tell(told, 1, "", *platform::parseJson(profiles[who]));
  }
  void getFriends(Callback told) override { tell(told, 1, "", *platform::parseJson(people)); }
  bool in = false;
  static inline bool isRemembered = false;
  static inline Callback* late = nullptr;  // if set, `getProfile` leaves its callback here for later
  static inline std::string who, people;
  static inline std::map<std::string, std::string> profiles;
};

struct DeviceClientsTest : SocialGame {
  void offer(int network) {
    SnsManager::ofDevice[network] = [] { return base::make<DeviceClient>(); };
    SnsManager::begin();
    SnsManager::ofDevice.clear();
  }
  void sit(int person) override { DeviceClient::who = person ? "bert" : "anna"; }
};

}  // namespace

// Logging out of the game also logs out of the networks, or the next player could open the same account through one of
// them. A login that the device itself remembers belongs to its owner, and stays.
TEST_F(DeviceClientsTest, WhoLogsOutLeavesTheNetworksThatSheHasConnected) {
  offer(SNS_TANGO);
  login(LoginRequest::New);
  for (bool isRemembered : {false, true}) {
    DeviceClient::isRemembered = isRemembered;
    SnsManager::of(SNS_TANGO).login({});
    EXPECT_TRUE(logout());
    EXPECT_EQ(SnsManager::of(SNS_TANGO).isLoggedIn(), isRemembered);
    login();
  }
  DeviceClient::isRemembered = false;
}

TEST_F(DeviceClientsTest, WhoHasFoundAnotherWayInStaysThere) {
  offer(SNS_TANGO);
  Callback late;
  DeviceClient::late = &late;
  SnsManager::of(SNS_TANGO).loginAccount([] { ADD_FAILURE(); });
  DeviceClient::late = nullptr;
  EXPECT_TRUE(waitFor([] { return platform::Stage::current()->input(); }));  // the login times out
  login(LoginRequest::New);
  late(1, "", *platform::parseJson(R"({"Profile":[{"AccountId":"1"}]})"));
  turn(50);
  EXPECT_TRUE(Player::onlineUserData && Player::onlineUserData->accountName() == "anna");
}

TEST_F(DeviceClientsTest, FriendsOnEachNetworkAskAndGive) {
  struct Case {
    int network;
    std::string end, id;  // end of the account names; path of the user's id in a profile
    const char *anna, *ann, *bert, *friends;
    std::string annas, anns, berts;  // expected nicknames in the game
  };
  const Case cases[] = {
      {SNS_TANGO, "_tango", "Profile.0.AccountId",
       R"({"Profile":[{"AccountId":"1","FirstName":"Anna","LastName":"Lee"}]})",
       R"({"Profile":[{"AccountId":"1","FirstName":"Ann","LastName":""}]})", R"({"Profile":[{"AccountId":"2"}]})",
       R"([{"AccountId":"2","FirstName":"Bert","LastName":"Lee","AppInstalled":true},{"AccountId":"3"}])", "Anna Lee",
       "Ann", "TangoUser"},
      {SNS_NAVER, "_naver", "memberNo", R"({"memberNo":1,"nickname":"Anna"})", R"({"memberNo":1,"nickname":"Ann"})",
       R"({"memberNo":2,"nickname":""})", R"([{"memberNo":2,"nickname":"Bert Lee"}])", "Anna", "Anna", "NaverUser"},
      {SNS_ONEMOBILE, "_1mobile", "uid", R"({"uid":1,"name":"Anna"})", R"({"uid":1,"name":"Ann"})", R"({"uid":2})",
       R"([{"uid":2,"name":"Bert Lee"}])", "Anna", "Ann", "OneMobileUser"}};
  Server network;
  service::Service::Options options{.tables = tables()};
  for (const Case& c : cases) {
    options.networks[c.end] = network.url + "/me#" + c.id;
    SnsManager::ofDevice[c.network] = [] { return base::make<DeviceClient>(); };
  }
  service = std::make_unique<service::Service>(options);
  SnsManager::begin();
  SnsManager::ofDevice.clear();
  for (const Case& c : cases) {
    SCOPED_TRACE(c.end);
    auto isNamed = [&](int person, const char* profile, const std::string& name) {
      sit(person);
      DeviceClient::profiles[DeviceClient::who] = profile;
      network.put("/me?access_token=" + DeviceClient::who, profile);
      ASSERT_TRUE(signIn(person, c.network));
      turn(50);  // until the service has the nickname
      EXPECT_EQ(Player::onlineUserData->accountName(), std::to_string(person + 1) + c.end);
      EXPECT_EQ(Player::getOnlineNickName(), name);
      EXPECT_TRUE(logout());
    };
    DeviceClient::people = c.friends;
    isNamed(1, c.bert, c.berts);
    isNamed(0, c.anna, c.annas);
    askAndGive(c.network);
    isNamed(0, c.ann, c.anns);  // after she has changed her name on the network

    for (int person : {1, 0, 0}) {  // works even while an account is logged in
      ASSERT_TRUE(signIn(person, c.network));
      EXPECT_EQ(Player::onlineUserData->accountName(), std::to_string(person + 1) + c.end);
    }
    SnsManager::People people;
    friends()[c.network]->getFriendsList([&](const auto* all) { people = *all; });
    ASSERT_EQ(people.size(), 1u);
    EXPECT_EQ(people[0].id + people[0].name, "2Bert Lee");
    EXPECT_TRUE(logout());
  }
}
