#include "rules/online/Mirror.h"
#include "rules/profile/PlayerInitData.h"
#include "service/Online.h"

using namespace online;
using base::Value;

struct HostileTest : Online {
  static constexpr const Request* kAll[] = {
      &kRegister,        &kAutologin,     &kLogin,           &kHeartbeat,        &kAccountRand,      &kAccountInfo,
      &kSaveAccountInfo, &kDailySignIn,   &kGetDailySignIn,  &kInviteAwardsInfo, &kGainInviteAwards, &kSendMessage,
      &kReceiveMessage,  &kDeleteMessage, &kBroadcastList,   &kBroadcastInfo,    &kBroadcastFlag,    &kMailList,
      &kMailInfo,        &kMailFlag,      &kSaveData,        &kSaveDataList,     &kLoadData,         &kSaveNumeric,
      &kRanking,         &kRankingUser,   &kRankingUserList, &kSaveLog,          &kRoomList,         &kRoomCreate,
      &kRoomJoin,        &kRoomSend,      &kRoomReceive,     &kRoomLeave,        &kSendMail,
  };
  const std::string odd[13] = {
      "",
      "1",
      "-1",
      "99999999999999999999",
      "1e308",
      "nan",
      "' or 1=1; drop table account; --",
      "\xff\xfe\x80",
      std::string("\0x", 2),
      "{\"1\":{}}",
      "[[1,[2]]]",
      std::string(150, '['),
      std::string(300'000, 'x')};
};

TEST_F(HostileTest, OddValuesInAnyFieldHurtNobody) {
  auto victim = signedUp("anna"), thief = signedUp("bert");
  ask(victim, kSaveData, {998, "hers"});
  for (const Request* request : kAll) {
    auto names = words(request->fields);
    std::size_t own = names[0] == "*", count = names.size() - own;
    for (std::size_t place = 0; place < std::max<std::size_t>(count, 1); ++place) {
      for (const std::string& value : odd) {
        Client::Values values(count, "1");
        if (count) values[place] = value;
        int code = ask(thief, *request, values).code;
        EXPECT_TRUE(code == 1 || code == Client::REQUEST_RESULT_LOGIC_ERROR)
            << request->path << names.back() << place << value.substr(0, 40) << code;
        if (!thief->isLogin()) ask(thief, kLogin, {"bert", "secret", 2}), thief = signedUp("bert");
      }
    }
  }
  EXPECT_EQ(ask(victim, kLoadData, {"998"}).reply["data_list"].at(0).at(1).text(), "hers");
}

// An account with a record that the game can't read would be lost.
TEST_F(HostileTest, WhatIsStoredCanBeRead) {
  auto anna = signedUp("anna");
  for (const profile::FirstRecord& record : profile::PlayerInitData::records()) {
    for (const std::string& value : odd) {
      ask(anna, kSaveData, {record.key, value});
      ask(anna, kSaveDataList, {*platform::writeJson(Value::record({{std::to_string(record.key), value}}))});
    }
    bool isRead = false;
    auto mirror =
        base::make<Mirror>(anna, Value::record({{"account_info", Value::record({{"username", "anna"}})}}), -1);
    mirror->load([&](bool good) { isRead = good; });
    platform::Loop::turn(50), platform::Loop::turn(50);
    EXPECT_TRUE(isRead) << record.key;
  }
}

TEST_F(HostileTest, NobodySpeaksForAnother) {
  auto anna = signedUp("anna"), bert = signedUp("bert");
  bert->line = [&](auto& request, const Fields& fields, auto answered) {
    Fields forged = fields;
    forged[0].second = std::to_string(anna->accountID());
    forged.erase(forged.begin() + std::ptrdiff_t(words(request.fields).size()) + 1, forged.end());
    forged.emplace_back("sign", sign(forged));
    service->ask(request.path, forged, answered);
  };
  EXPECT_EQ(ask(bert, kSaveData, {0, "0"}).code, Client::REQUEST_RESULT_TOKEN_ERROR);
}

TEST_F(HostileTest, AStreamOfRequestsIsSlowedDown) {
  auto anna = signedUp("anna"), bert = signedUp("bert");
  int refused = 0;
  for (int i = 0; i < 300; ++i) anna->getAccountInfo({scope, [&](int code, const Value&) { refused += code < 0; }});
  platform::Loop::turn(0), platform::Loop::turn(0);
  EXPECT_NEAR(refused, 50, 2);
  EXPECT_EQ(ask(bert, kAccountInfo).code, 1);
  platform::Clock::step(1000);
  EXPECT_EQ(ask(anna, kAccountInfo).code, 1);
}
