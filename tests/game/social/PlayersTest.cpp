// Two players who meet through a small network, in the whole game: its pages open in a browser, which leads back to the
// game over a port of this machine.
#include "SmallWorld.h"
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
    world = std::make_unique<SmallWorld>(folder / "package/people.txt", service);
    SnsManager::begin();
  }
  void TearDown() override {
    world = nullptr;
    OnlineGame::TearDown();
  }
  void sit(int person) override { world->who = person; }
  void turnOthers() override {
    world->turn();
    if (goes && goes()) {
      world->close();
      goes = nullptr;
    }
  }
  // The first menu of each player tells him what waits, also when a guest has had one before.
  void isToldOnce() {
    Player::open();
    base::make<menu::HudNetworkBtn>(SNS_GOOGLE)->dispose();
    Player::destroy();
    scenes::gotoHudMenuMain({});
    ASSERT_TRUE(waitFor(scenes::isInHudMenu));
    for (bool first : {true, false}) {
      auto popups = core::FuncOrderManager::hold();
      auto button = base::make<menu::HudNetworkBtn>(SNS_GOOGLE);
      for (int i = 0; i < 50 && !core::FuncOrderManager::length(); ++i) {
        world->turn();
        turn();
      }
      EXPECT_EQ(core::FuncOrderManager::length(), first);
      popups = nullptr;
      if (first) EXPECT_TRUE(waitFor(FormGifts::getExistInstance));
      if (auto* form = FormGifts::getExistInstance()) form->dispose();
      button->dispose();
    }
  }
  std::unique_ptr<SmallWorld> world;
  std::function<bool()> goes;  // is it the moment at which the service ends?
};

}  // namespace

TEST_F(SocialTest, TwoPlayersAskAndGive) {
  ASSERT_TRUE(signIn(1));
  EXPECT_FALSE(isWarned);
  EXPECT_EQ(Player::onlineUserData->accountName(), "1002_google");
  EXPECT_EQ(Player::getOnlineNickName(), "Bert");
  EXPECT_NE(world->page.find("You can go back"), world->page.npos) << world->page;
  ASSERT_TRUE(logout());
  EXPECT_FALSE(friends()[SNS_GOOGLE]->isLoggedIn());

  ASSERT_TRUE(signIn(0));
  EXPECT_TRUE(isWarned);
  friends()[SNS_GOOGLE]->showRequestToFriendsForGift();
  ASSERT_TRUE(waitFor([] { return platform::Stage::current()->input(); }));
  ASSERT_TRUE(logout());

  // As the last time, but no browser opens by itself.
  scenes::services().login(SNS_GOOGLE, nullptr);
  turn(100);
  ASSERT_TRUE(accounts::FormOnlineLogin::getExistInstance() && !WebPage::isUp());
  accounts::FormOnlineLogin::getExistInstance()->dispose();

  ASSERT_TRUE(signIn(1));
  isToldOnce();
  FriendsRequests asks = letters();
  ASSERT_EQ(asks.size(), 1u);
  EXPECT_EQ(asks[0].data + asks[0].from.id + asks[0].from.name, R"({"type":0}1001_googleAnna)");
  int answered = 0;
  friends()[SNS_GOOGLE]->meetFriendsGiftRequest(asks, [&] { ++answered; });
  ASSERT_TRUE(waitFor([&] { return answered; }));
  EXPECT_TRUE(letters().empty());
  ASSERT_TRUE(logout());

  ASSERT_TRUE(signIn(0));
  isToldOnce();
  FriendsRequests gifts = letters();
  ASSERT_EQ(gifts.size(), 1u);
  EXPECT_EQ(gifts[0].data + gifts[0].from.name, R"({"type":1}Bert)");

  SnsManager::People people;
  friends()[SNS_GOOGLE]->getFriendsList([&](const auto* all) { people = *all; });
  ASSERT_TRUE(waitFor([&] { return !people.empty(); }));
  EXPECT_EQ(people[0].id + people[0].name + people[0].photo, "1002Bert" + world->here + "/network/face?id=1");

  Player::open();  // somebody else, as a guest on this device
  friends()[SNS_GOOGLE]->showRequestToFriendsForGift();
  EXPECT_FALSE(WebPage::isUp());
}

TEST_F(SocialTest, OtherNetworksDoTheSame) {
  for (int network : {SNS_FACEBOOK, SNS_TWITTER}) {
    SCOPED_TRACE(network);
    askAndGive(network);
    int posted = 0;
    ASSERT_TRUE(signIn(0, network));
    SnsManager::of(network).share({.stage = 2, .level = 4}, [&] { ++posted; });
    waitFor([&] {
      if (network == SNS_TWITTER && WebPage::isUp()) platform::Keys::press({platform::key::kBack});
      platform::Keys::release(platform::key::kBack);
      return platform::Stage::current()->input();
    });
    EXPECT_EQ(posted, network == SNS_FACEBOOK);  // the other leads nowhere: the player is asked
    ASSERT_TRUE(logout());
  }
}

// As when the line hangs, and comes back while he plays.
TEST_F(SocialTest, NoPageOpensOnceNobodyWaitsForIt) {
  bool isUp = false, isIn = false;
  SnsManager::of(SNS_GOOGLE).loginAccount([&] { isIn = true; });
  for (int i = 0; i < 4000 && !platform::Stage::current()->input(); ++i) turn();
  EXPECT_TRUE(platform::Stage::current()->input());
  for (int i = 0; i < 200; ++i) {
    world->turn();
    turn();
    isUp |= WebPage::isUp();
  }
  EXPECT_FALSE(isUp || isIn);
}

// Before the player is on its page, while he is there, and when he has come back from it.
TEST_F(SocialTest, AServiceThatGoesLeavesNobodyWaiting) {
  const std::function<bool()> moments[] = {
      [] { return true; }, WebPage::isUp, [up = false]() mutable { return std::exchange(up, WebPage::isUp()) && !up; }};
  for (auto& moment : moments) {
    goes = moment;
    SnsManager::of(SNS_GOOGLE).loginAccount([] { ADD_FAILURE(); });
    waitFor([&] {
      if (!world->isOpen() && WebPage::isUp()) platform::Keys::press({platform::key::kBack});
      platform::Keys::release(platform::key::kBack);
      return platform::Stage::current()->input();
    });
    EXPECT_FALSE(Player::onlineUserData || world->isOpen());
    world->open();
    EXPECT_TRUE(signIn(0));
    EXPECT_TRUE(logout());
  }
}
