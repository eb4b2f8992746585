#include "game/social/Networks.h"

#include <gtest/gtest.h>

#include "engine/config/ConfigDynamic.h"

TEST(Networks, ComeAsConfigured) {
  auto before = std::exchange(config::ConfigDynamic::SNS_TYPES, {"GOOG", "OTHER", "FB"});
  EXPECT_EQ(social::offered(), (std::vector{social::Google, social::Facebook}));
  EXPECT_EQ(social::getSnsTypeIndex(social::Facebook), 2);
  EXPECT_EQ(social::getSnsTypeIndex(social::Twitter), -1);
  EXPECT_EQ(social::getSnsTypeIndex(5), -1);
  EXPECT_EQ(social::getSnsTypeIndex(social::None), -1);
  config::ConfigDynamic::SNS_TYPES = before;
}

TEST(Networks, InvitationsJoinAnAddress) {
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
