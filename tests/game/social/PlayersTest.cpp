// Tests the whole game with two players who are friends on a simulated social network. The network's pages open in a
// browser, which leads back to the game through a local port.
#include "FakeInternet.h"
#include "engine/core/FuncOrderManager.h"
#include "game/accounts/FormOnlineLogin.h"
#include "game/menu/HudNetworkBtn.h"
#include "game/social/FormGifts.h"
#include "game/social/SocialGame.h"
#include "game/social/WebPage.h"
#include "platform/input/Keys.h"

using namespace social;

namespace {

struct SocialTest : SocialGame {
  void SetUp() override {
    OnlineGame::SetUp();
    put("people.txt", "Anna\nBert\n");
    world = std::make_unique<FakeInternet>(folder / "package/people.txt", service);
    SnsManager::begin();
  }
  void TearDown() override {
    world = nullptr;
    OnlineGame::TearDown();
  }
  void chooseUser(int person) override { world->user = person; }
  void runOthers() override {
    world->runOnce();
    if (shouldClose && shouldClose()) {
      world->close();
      shouldClose = nullptr;
    }
  }
  // Checks that the menu shows each player the waiting gifts once, even if a guest has opened the menu before.
  void expectGiftsShownOnce() {
    Player::open();
    base::make<menu::HudNetworkBtn>(SNS_GOOGLE)->dispose();
    Player::destroy();
    scenes::gotoHudMenuMain({});
    ASSERT_TRUE(waitFor(scenes::isInHudMenu));
    for (bool first : {true, false}) {
      auto popups = core::FuncOrderManager::hold();
      auto button = base::make<menu::HudNetworkBtn>(SNS_GOOGLE);
      for (int i = 0; i < 50 && !core::FuncOrderManager::length(); ++i) {
        world->runOnce();
        runFrames();
      }
      EXPECT_EQ(core::FuncOrderManager::length(), first);
      popups = nullptr;
      if (first) EXPECT_TRUE(waitFor(FormGifts::getExistInstance));
      if (auto* form = FormGifts::getExistInstance()) form->dispose();
      button->dispose();
    }
  }
  std::unique_ptr<FakeInternet> world;
  std::function<bool()> shouldClose;  // the service is closed as soon as this returns true
};

}  // namespace

TEST_F(SocialTest, TwoPlayersExchangeAGift) {
  ASSERT_TRUE(loginWithNetwork(1));
  EXPECT_FALSE(isNewGame);
  EXPECT_EQ(Player::onlineUserData->accountName(), "1002_google");
  EXPECT_EQ(Player::getOnlineNickName(), "Bert");
  EXPECT_NE(world->page.find("You can go back"), world->page.npos) << world->page;
  ASSERT_TRUE(logout());
  EXPECT_FALSE(friendNetworks()[SNS_GOOGLE]->isLoggedIn());

  ASSERT_TRUE(loginWithNetwork(0));
  EXPECT_TRUE(isNewGame);
  friendNetworks()[SNS_GOOGLE]->showRequestToFriendsForGift();
  ASSERT_TRUE(waitFor([] { return platform::Stage::current()->input(); }));
  ASSERT_TRUE(logout());

  // The automatic login at the start of the game opens the login form, since a browser must never open by itself.
  scenes::services().login(SNS_GOOGLE);
  runFrames(100);
  ASSERT_TRUE(accounts::FormOnlineLogin::getExistInstance() && !WebPage::isUp());
  accounts::FormOnlineLogin::getExistInstance()->dispose();

  ASSERT_TRUE(loginWithNetwork(1));
  expectGiftsShownOnce();
  FriendsRequests requests = loadRequests();
  ASSERT_EQ(requests.size(), 1u);
  EXPECT_EQ(requests[0].data + requests[0].from.id + requests[0].from.name, R"({"type":0}1001_googleAnna)");
  int answered = 0;
  friendNetworks()[SNS_GOOGLE]->meetFriendsGiftRequest(requests, [&] { ++answered; });
  ASSERT_TRUE(waitFor([&] { return answered; }));
  EXPECT_TRUE(loadRequests().empty());
  ASSERT_TRUE(logout());

  ASSERT_TRUE(loginWithNetwork(0));
  expectGiftsShownOnce();
  FriendsRequests gifts = loadRequests();
  ASSERT_EQ(gifts.size(), 1u);
  EXPECT_EQ(gifts[0].data + gifts[0].from.name, R"({"type":1}Bert)");

  SnsManager::People people;
  friendNetworks()[SNS_GOOGLE]->getFriendsList([&](const auto* all) { people = *all; });
  ASSERT_TRUE(waitFor([&] { return !people.empty(); }));
  EXPECT_EQ(people[0].id + people[0].name + people[0].photo, "1002Bert" + world->url + "/network/face?id=1");

  Player::open();  // another player, as a guest on the same device
  friendNetworks()[SNS_GOOGLE]->showRequestToFriendsForGift();
  EXPECT_FALSE(WebPage::isUp());
}

TEST_F(SocialTest, GiftsAlsoWorkOnOtherNetworks) {
  for (Network network : {SNS_FACEBOOK, SNS_TWITTER}) {
    SCOPED_TRACE(network);
    exchangeGift(network);
    int posted = 0;
    ASSERT_TRUE(loginWithNetwork(0, network));
    SnsManager::of(network).share({.stage = 2, .level = 4}, [&] { ++posted; });
    waitFor([&] {
      if (network == SNS_TWITTER && WebPage::isUp()) platform::Keys::press({platform::key::kBack});
      platform::Keys::release(platform::key::kBack);
      return platform::Stage::current()->input();
    });
    EXPECT_EQ(posted, network == SNS_FACEBOOK);  // on Twitter the player answers that nothing was posted
    ASSERT_TRUE(logout());
  }
}

// The connection hangs during the login, and recovers only after the login has timed out.
TEST_F(SocialTest, NoPageOpensAfterATimeout) {
  bool isUp = false, isIn = false;
  SnsManager::of(SNS_GOOGLE).loginAccount([&] { isIn = true; });
  for (int i = 0; i < 4000 && !platform::Stage::current()->input(); ++i) runFrames();
  EXPECT_TRUE(platform::Stage::current()->input());
  for (int i = 0; i < 200; ++i) {
    world->runOnce();
    runFrames();
    isUp |= WebPage::isUp();
  }
  EXPECT_FALSE(isUp || isIn);
}

// The service is closed before the login page opens, while it is open, or after the player has returned from it.
TEST_F(SocialTest, ClosedServiceEndsTheLogin) {
  const std::function<bool()> moments[] = {
      [] { return true; }, WebPage::isUp, [up = false]() mutable { return std::exchange(up, WebPage::isUp()) && !up; }};
  for (auto& moment : moments) {
    shouldClose = moment;
    SnsManager::of(SNS_GOOGLE).loginAccount([] { ADD_FAILURE(); });
    waitFor([&] {
      if (!world->isOpen() && WebPage::isUp()) platform::Keys::press({platform::key::kBack});
      platform::Keys::release(platform::key::kBack);
      return platform::Stage::current()->input();
    });
    EXPECT_FALSE(Player::onlineUserData || world->isOpen());
    world->open();
    EXPECT_TRUE(loginWithNetwork(0));
    EXPECT_TRUE(logout());
  }
}
