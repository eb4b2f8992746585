// Tests the networks whose client comes with the device. One simulated client is used for all of them.
#include "Server.h"
#include "game/social/SocialGame.h"
#include "platform/data/Json.h"

using namespace social;

namespace {

// The settings are static because SnsManager gets its clients from a factory, so a test has no
// object to set them on. They outlive a test, so one that changes `isRemembered` or
// `pendingCallback` must set it back. Only `isIn` belongs to the client itself.
struct DeviceClient : ISns {
  void login(Callback callback) override {
    isIn = true;
    respond(callback, 1);
  }
  bool remembersLogin() const override { return isRemembered; }
  bool isLoggedIn() const override { return isIn; }
  // The user's name doubles as the access token, so the simulated server has Anna's profile at
  // `/me?access_token=anna`.
  std::string getAccessToken() const override { return user; }
  void logout(Callback callback) override {
    isIn = false;
    respond(callback, 1);
  }
  void getProfile(Callback callback) override {
    // The caller gets no reply until the test runs the stored callback, which keeps a login
    // hanging halfway.
    if (pendingCallback) return void(*pendingCallback = std::move(callback));
    respond(callback, 1, "", *platform::parseJson(profiles[user]));
  }
  void getFriends(Callback callback) override { respond(callback, 1, "", *platform::parseJson(people)); }
  bool isIn = false;
  static inline bool isRemembered = false;
  static inline Callback* pendingCallback = nullptr;  // if set, `getProfile` leaves its callback here for later
  static inline std::string user, people;
  static inline std::map<std::string, std::string> profiles;
};

struct DeviceClientsTest : SocialGame {
  // The factories must be in place when `begin` runs. They are static, so they are cleared right
  // afterwards and don't reach later tests.
  void setUpNetwork(Network network) {
    SnsManager::clientFactories[network] = [] { return base::make<DeviceClient>(); };
    SnsManager::begin();
    SnsManager::clientFactories.clear();
  }
  void chooseUser(int person) override { DeviceClient::user = person ? "bert" : "anna"; }
};

}  // namespace

// Logging out of the game also logs out of the networks, or the next player could open the same account through one of
// them. A login that the device itself remembers belongs to its owner, and stays.
TEST_F(DeviceClientsTest, LogoutAlsoEndsNetworkLogins) {
  setUpNetwork(SNS_TANGO);
  login(LoginRequest::New);
  base::Scope scope;
  int logins = 0;
  core::GlobalEventManager::add(
      platform::Stage::current(), SnsManager::of(SNS_TANGO).events().loggedIn, {scope, [&] { ++logins; }});
  // In the first round the network login must end with the logout, in the second it must survive
  // it. The `login()` at the end gives the next round a game account to log out of.
  for (bool isRemembered : {false, true}) {
    DeviceClient::isRemembered = isRemembered;
    SnsManager::of(SNS_TANGO).login({});
    EXPECT_TRUE(logout());
    EXPECT_EQ(SnsManager::of(SNS_TANGO).isLoggedIn(), isRemembered);
    login();
  }
  DeviceClient::isRemembered = false;
  EXPECT_EQ(logins, 2) << "open windows must be told";
}

TEST_F(DeviceClientsTest, LateNetworkLoginDoesntReplaceAnotherAccount) {
  setUpNetwork(SNS_TANGO);
  Callback pendingCallback;
  DeviceClient::pendingCallback = &pendingCallback;
  // `getProfile` has to be reached within this call, because the pointer to the local callback is
  // withdrawn right after it.
  SnsManager::of(SNS_TANGO).loginAccount([] { ADD_FAILURE(); });
  DeviceClient::pendingCallback = nullptr;
  EXPECT_TRUE(waitFor([] { return platform::Stage::current()->input(); }));  // the login times out
  login(LoginRequest::New);
  // The late reply is a valid profile with an id of its own, so only the timeout can keep it from
  // replacing Anna's account.
  pendingCallback(1, "", *platform::parseJson(R"({"Profile":[{"AccountId":"1"}]})"));
  runFrames(50);
  EXPECT_TRUE(Player::onlineUserData && Player::onlineUserData->accountName() == "anna");
}

TEST_F(DeviceClientsTest, FriendsExchangeGiftsOnEachNetwork) {
  struct Case {
    Network network;
    std::string suffix, id;  // end of the account names; path of the user's id in a profile
    const char *annasProfile, *annasNewProfile, *bertsProfile, *friends;
    std::string annasNickname, annasNewNickname, bertsNickname;  // expected nicknames in the game
  };
  // Tango sends two names, which become "Anna Lee", or just "Ann" if the last name is empty. A
  // profile without a name gives a default such as "TangoUser". On Naver the game keeps "Anna"
  // although the new profile says "Ann".
  const Case cases[] = {
      {SNS_FACEBOOK, "_facebook", "id", R"({"id":"1","name":"Anna"})", R"({"id":"1","name":"Ann"})",
       R"({"id":"2","name":"Bert"})", R"({"data":[{"uid":"2","name":"Bert Lee"}]})", "Anna", "Ann", "Bert"},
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
    // The part after `#` is the path of the id in the profile, and the suffix completes the
    // account name: `Profile.0.AccountId` finds "1", which makes "1_tango".
    options.networks[c.suffix] = {network.url + "/me#" + c.id};
    SnsManager::clientFactories[c.network] = [] { return base::make<DeviceClient>(); };
  }
  service = std::make_unique<service::Service>(options);
  SnsManager::begin();
  SnsManager::clientFactories.clear();
  for (const Case& c : cases) {
    SCOPED_TRACE(c.suffix);
    // The profile is stored twice, for the client on the device and for the server's page that the
    // service reads. The nickname must be right directly after the login and still be the same
    // once the service has answered.
    auto expectNickname = [&](int person, const char* profile, const std::string& name) {
      chooseUser(person);
      DeviceClient::profiles[DeviceClient::user] = profile;
      network.put("/me?access_token=" + DeviceClient::user, profile);
      ASSERT_TRUE(loginWithNetwork(person, c.network));
      EXPECT_EQ(Player::getOnlineNickName(), name);
      runFrames(50);  // until the service has the nickname
      EXPECT_EQ(Player::onlineUserData->accountName(), std::to_string(person + 1) + c.suffix);
      EXPECT_EQ(Player::getOnlineNickName(), name);
      EXPECT_TRUE(logout());
    };
    DeviceClient::people = c.friends;
    expectNickname(1, c.bertsProfile, c.bertsNickname);
    expectNickname(0, c.annasProfile, c.annasNickname);
    // `exchangeGift` only picks the user, so both profiles must have been stored by the calls
    // above.
    exchangeGift(c.network);
    expectNickname(0, c.annasNewProfile, c.annasNewNickname);  // after she has changed her name on the network

    // Bert logs in after a logout, Anna then replaces him without one, and at last she logs in
    // over her own account.
    for (int person : {1, 0, 0}) {  // works even while an account is logged in
      ASSERT_TRUE(loginWithNetwork(person, c.network));
      EXPECT_EQ(Player::onlineUserData->accountName(), std::to_string(person + 1) + c.suffix);
    }
    EXPECT_EQ(Player::localLastLoginType(), c.network) << "the next start logs in there again";
    SnsManager::People people;
    friendNetworks()[c.network]->getFriendsList([&](const auto* all) { people = *all; });
    // Tango's list also has a person "3" without `AppInstalled`, who must not be counted.
    ASSERT_EQ(people.size(), 1u);
    EXPECT_EQ(people[0].id + people[0].name, "2Bert Lee");
    EXPECT_TRUE(logout());
  }
}
