#include "game/social/Networks.h"

#include <gtest/gtest.h>

#include "engine/config/ConfigDynamic.h"
#include "game/social/Friends.h"

TEST(Networks, FollowTheConfiguredOrder) {
  using namespace social;
  auto before = std::exchange(config::ConfigDynamic::SNS_TYPES, {"GOOG", "OTHER", "TWTR", "FB"});
  friendNetworks() = {{SNS_FACEBOOK, nullptr}, {SNS_GOOGLE, nullptr}, {SNS_TANGO, nullptr}};
  EXPECT_EQ(offeredNetworks(), (std::vector{SNS_GOOGLE, SNS_FACEBOOK}));
  friendNetworks().clear();
  EXPECT_TRUE(offeredNetworks().empty());
  EXPECT_EQ(getSnsTypeIndex(SNS_FACEBOOK), 3);
  for (Network absent : {SNS_TANGO, SNS_ONEMOBILE, SNS_LOCAL}) EXPECT_EQ(getSnsTypeIndex(absent), -1);
  config::ConfigDynamic::SNS_TYPES = before;
}

TEST(Networks, InviteCodesAreAddedToAddresses) {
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
