#pragma once
// Runs the whole game with two players, Anna and Bert, who are friends on a social network.
#include "engine/forms/FormConfirm.h"
#include "game/OnlineGame.h"
#include "game/social/Networks.h"
#include "game/social/SnsManager.h"
#include "platform/input/Keys.h"

struct SocialGame : OnlineGame {
  virtual void chooseUser(int person) = 0;  // chooses who uses the device: 0 Anna, 1 Bert
  virtual void runOthers() {}               // runs other programs of the test, once per frame

  bool waitFor(const std::function<bool()>& condition) {
    for (int i = 0; i < 3000 && !condition(); ++i) {
      runOthers();
      runFrames();
    }
    return condition();
  }
  bool loginWithNetwork(int person, social::Network network = social::SNS_GOOGLE) {
    chooseUser(person);
    bool isLoggedIn = false;
    social::SnsManager::of(network).loginAccount([&] { isLoggedIn = true; });
    waitFor([&] { return platform::Stage::current()->input(); });
    isNewGame = forms::FormConfirm::curConfirmNum();
    if (isNewGame) {
      platform::Keys::press({platform::key::kBack});
      platform::Keys::release(platform::key::kBack);
      runFrames(100);
    }
    EXPECT_EQ(isLoggedIn, bool(Player::onlineUserData));
    return isLoggedIn;
  }
  social::FriendsRequests loadRequests(social::Network network = social::SNS_GOOGLE) {
    std::optional<social::FriendsRequests> all;
    social::friendNetworks()[network]->getFriendsAppRequests([&](bool, const auto& found) { all = found; });
    EXPECT_TRUE(waitFor([&] { return all.has_value(); }));
    return all.value_or(social::FriendsRequests());
  }
  bool isNewGame = false;  // the last login has opened a new game, and told the player so
  // Anna asks Bert for a gift, and Bert sends her one.
  void exchangeGift(social::Network network) {
    using social::friendNetworks;
    ASSERT_TRUE(loginWithNetwork(1, network) && logout());  // so that Bert has an account
    ASSERT_TRUE(loginWithNetwork(0, network));
    std::string anna = Player::getOnlineNickName();
    friendNetworks()[network]->showRequestToFriendsForGift();
    EXPECT_TRUE(waitFor([] { return platform::Stage::current()->input(); }));
    EXPECT_TRUE(logout());

    ASSERT_TRUE(loginWithNetwork(1, network));
    social::FriendsRequests requests = loadRequests(network);
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0].data.substr(0, 9) + requests[0].from.name, R"({"type":0)" + anna);
    bool answered = false;
    friendNetworks()[network]->meetFriendsGiftRequest(requests, [&] { answered = true; });
    EXPECT_TRUE(waitFor([&] { return answered; }));
    EXPECT_TRUE(loadRequests(network).empty());
    EXPECT_TRUE(logout());

    ASSERT_TRUE(loginWithNetwork(0, network));
    social::FriendsRequests gifts = loadRequests(network);
    ASSERT_EQ(gifts.size(), 1u);
    EXPECT_EQ(gifts[0].data.substr(0, 9), R"({"type":1)");
    EXPECT_TRUE(logout());
  }
};
