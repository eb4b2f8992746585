/*
 * Checks which social networks the game offers and how an invite code gets into an address. The
 * networks are registered as null pointers, since only their keys matter here.
 */
#include "game/social/Networks.h"

#include <gtest/gtest.h>

#include "engine/config/ConfigDynamic.h"
#include "game/challenge/RankList.h"
#include "game/social/Friends.h"

TEST(Networks, FollowTheConfiguredOrder) {
  using namespace social;
  auto before = std::exchange(config::ConfigDynamic::SNS_TYPES, {"GOOG", "OTHER", "TWTR", "FB"});
  friendNetworks() = {{SNS_FACEBOOK, nullptr}, {SNS_GOOGLE, nullptr}, {SNS_TANGO, nullptr}};
  // Tango is registered but not configured, and Twitter is configured but not registered, so
  // neither is offered. The index below counts all configured names, even the unknown "OTHER",
  // which puts Facebook at 3.
  EXPECT_EQ(offeredNetworks(), (std::vector{SNS_GOOGLE, SNS_FACEBOOK}));
  friendNetworks().clear();
  EXPECT_TRUE(offeredNetworks().empty());
  EXPECT_EQ(getSnsTypeIndex(SNS_FACEBOOK), 3);
  for (Network absent : {SNS_TANGO, SNS_ONEMOBILE, SNS_LOCAL}) EXPECT_EQ(getSnsTypeIndex(absent), -1);
  config::ConfigDynamic::SNS_TYPES = before;
}

TEST(Networks, SettingHidesRankingsOfFriendsFromGuests) {
  social::friendNetworks()[social::SNS_GOOGLE] = nullptr;
  for (bool isHidden : {true, false}) {
    config::ConfigDynamic::INVISIBLE_SNS_BTNS_WHEN_GUEST = isHidden;
    EXPECT_EQ(challenge::RankList::hasNetworks(), !isHidden);
  }
  social::friendNetworks().clear();
}

TEST(Networks, InviteCodesAreAddedToAddresses) {
  // The code is joined with "?" or "&", whichever the address still needs, and its space becomes
  // "%20". If the code or the address is empty, the address stays as it is.
  struct {
    const char *address, *code, *joined;
  } cases[] = {
      {"http://x", "a b", "http://x?invite=a%20b"},
      {"http://x?", "a b", "http://x?invite=a%20b"},
      {"http://x?y=1", "a b", "http://x?y=1&invite=a%20b"},
      {"http://x", "", "http://x"},
      {"", "a", ""}};
  for (auto& [address, code, joined] : cases) EXPECT_EQ(social::appendInviteCodeToURL(address, code), joined);
}
