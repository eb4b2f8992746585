#include "rules/online/Client.h"

#include <cmath>

#include "Sandbox.h"
#include "Server.h"
#include "platform/data/Json.h"
#include "platform/data/Text.h"
#include "platform/loop/Loop.h"
#include "rules/online/FetchUrl.h"
#include "rules/profile/Calendar.h"

using namespace online;
using base::Value;

namespace {

// The test plays the service: requests arrive in `sent`, and the test answers them.
struct ClientTest : Sandbox {
  struct Sent {
    Request request;
    Fields fields;
    Client::TransportCallback answer;
    const std::string& operator[](const char* name) const { return field(fields, name); }
    void reply(const char* json) const { answer(xxteaEncode(json)); }
  };
  void SetUp() override {
    Sandbox::SetUp();
    client = base::make<Client>(
        [this](const Request& request, const Fields& fields, const Client::TransportCallback& answer) {
          sent.push_back({request, fields, answer});
        });
    client->initClient(10, 2, "here");
    client->loggedOut().add({scope, [this](bool elsewhere) { told += elsewhere ? "elsewhere " : "out "; }});
    sent[0].answer("<html>");  // the client tests the network first, and gets the login page of a public Wi-Fi
    sent.clear();
  }
  void TearDown() override {
    profile::Calendar::setServerOffset({});
    Sandbox::TearDown();
  }
  Client::Callback note() {
    return {scope, [this](int code, const Value& reply) { told += std::to_string(code) + reply["x"].text() + ' '; }};
  }
  void signIn() {
    client->login("anna", "secret", note());
    sent.back().reply(
        R"({"result":"SUCCESS","account_info":{"id":7},"game_info":{"login_token":"t","login_time":1000}})");
    sent.clear();
    told.clear();
  }
  void seconds(int count) {
    for (int i = 0; i < count * 10; ++i) platform::Loop::runOnce(100);
  }
  void loseAll() {  // from now on, requests get no answer
    client->transport = [this](const Request& request, const Fields& fields, const Client::TransportCallback& answer) {
      sent.push_back({request, fields, answer});
      answer({});
    };
  }

  base::Scope scope;
  base::Ref<Client> client;
  std::vector<Sent> sent;
  std::string told;
};

}  // namespace

TEST_F(ClientTest, FormsAreSignedOverTheirValues) {
  auto signature = [](std::string text) { return platform::md5(text.append(core::GameKey)); };
  client->registerAccount("anna", "secret", "", "", "", {});
  EXPECT_EQ(sent[0]["sign"], signature("annasecret102"));
  client->saveLog(1, 2);
  EXPECT_EQ(sent[1]["sign"], signature("1200"));
  signIn();
  client->saveAccountInfo({}, "Anna B", {});
  EXPECT_EQ(sent[0]["sign"], signature("7tAnna B"));
  EXPECT_EQ(sent[0].fields.size(), 6u);  // no e-mail, but `_random` and `_language`
  client->saveDataList(Value::record({{"1", Value(client)}}), note());
  EXPECT_EQ(told, "-5 ");
  EXPECT_EQ(sent.size(), 1u);
  EXPECT_EQ(readForm("a=1+%C3%A4&b=&&c")[0].second, "1 ä");
}

TEST_F(ClientTest, EveryReplyHasItsCode) {
  EXPECT_FALSE(client->networkConnected());
  signIn();
  EXPECT_TRUE(client->networkConnected());
  const std::pair<const char*, const char*> cases[] = {
      {R"({"result":"SUCCESS","x":"a"})", "1a "},
      {R"({"result":"success","x":"b"})", "-2b "},
      {R"({"x":"c"})", "-2c "},
      {"[1]", "-2 "},
      {"null", "-3 "},
      {"<html>", "-3 "},
      {R"({"result":"TOKEN_ERROR","x":"d"})", "-1d elsewhere "}};
  for (auto [reply, expected] : cases) {
    told.clear();
    client->loadData("1", note());
    sent.back().reply(reply);
    EXPECT_EQ(told, expected) << reply;
  }
  EXPECT_FALSE(client->isLogin());
  client->loadData("1", note());
  sent.back().answer(R"({"result":"SUCCESS"})");  // not encrypted, so it counts as no answer
  EXPECT_EQ(told, "-1d elsewhere ");
}

TEST_F(ClientTest, WhatFindsNoAnswerGoesOutSixTimes) {
  signIn();
  loseAll();
  client->loadData("1", note());
  seconds(4);
  EXPECT_EQ(sent.size(), 5u);
  EXPECT_EQ(told, "");
  seconds(50);
  EXPECT_EQ(sent.size(), 6u);
  EXPECT_EQ(told, "-4 ") << "a request that only reads doesn't end the session";
  EXPECT_EQ(sent[0]["sign"], sent[5]["sign"]);
  EXPECT_NE(sent[0]["_random"], sent[5]["_random"]);
}

TEST_F(ClientTest, NobodyWaitsLongBeforeACoveredScreen) {
  client->login("anna", "secret", note());
  std::string number = sent[0]["_request"];
  seconds(15);  // a player never has to wait longer
  sent[0].answer({});
  EXPECT_EQ(told, "-4 ");
  seconds(5);
  EXPECT_EQ(sent.size(), 1u);
  client->login("anna", "secret", {});  // keeps the number, since the service may have handled the first request
  EXPECT_EQ(sent[1]["_request"], number);
  client->login("anna", "secret", {});
  EXPECT_NE(sent[2]["_request"], number);

  signIn();  // requests about friends' letters block the screen as well
  client->sendMessage(0, "bert", Client::PROGRAM, "{}", note());
  client->receiveMessage(Client::PROGRAM, 0, 9, note());
  client->deleteMessage(5, note());
  seconds(15);
  for (const Sent& one : std::vector(sent)) one.answer({});
  EXPECT_EQ(told, "-4 -4 -4 ");
}

TEST_F(ClientTest, SavesEndTheSessionWithTheSixthFailureInARow) {
  signIn();
  loseAll();
  for (int i = 0; i < 5; ++i) client->saveData(1, "5", note());
  EXPECT_EQ(told, "-4 -4 -4 -4 -4 ");
  client->saveData(1, "5", note());
  client->saveData(1, "5", note());
  EXPECT_EQ(told, "-4 -4 -4 -4 -4 -4 out -4 ");

  signIn();
  bool isBattle = true;
  client->isBattle = [&] { return isBattle; };
  for (int i = 0; i < 9; ++i) client->saveData(1, "5", {});
  EXPECT_TRUE(client->isLogin());
  isBattle = false;
  client->saveData(1, "5", {});
  EXPECT_FALSE(client->isLogin());
}

TEST_F(ClientTest, AnEndedSessionLeavesTheNextOneAlone) {
  signIn();
  client->loadData("1", note());
  ClientTest::Sent old = sent[0];
  client->forgetSession();
  signIn();
  old.reply(R"({"result":"TOKEN_ERROR"})");
  EXPECT_EQ(told, "-1 ");
  EXPECT_TRUE(client->isLogin());

  client->logout(note());
  sent.back().reply(R"({"result":"TOKEN_ERROR"})");  // the service had already ended the session
  EXPECT_EQ(told, "-1 1 ");
  EXPECT_FALSE(client->isLogin());
}

TEST_F(ClientTest, ASignInWithoutATokenIsNone) {
  client->login("anna", "secret", note());
  sent[0].reply(R"({"result":"SUCCESS","account_info":{"id":7}})");
  EXPECT_EQ(told, "1 ");
  EXPECT_FALSE(client->isLogin());
}

TEST_F(ClientTest, TheServicesClockIsKnownHoweverWrongTheDevicesIs) {
  constexpr std::int64_t kDay = 24 * 60 * 60 * 1000, kLogin = 1'930'000'000;
  platform::Clock::setWall(100'000);
  EXPECT_EQ(profile::Calendar::getServerTime(), 100);
  client->login("anna", "secret", note());
  seconds(2);
  sent[0].reply(
      R"({"result":"SUCCESS","account_info":{"id":7},"game_info":{"login_token":"t","login_time":1930000000}})");
  EXPECT_EQ(profile::Calendar::getServerTime(), kLogin + 1);  // 2 s later, less 0.1 s for the transit, rounded down
  for (std::int64_t days : {-30, 365}) {
    platform::Clock::setWall(platform::Clock::wall() + days * kDay);
    EXPECT_EQ(profile::Calendar::getServerTime(), kLogin + 1);
  }

  // If a heartbeat is sent again, the transit time is measured from the last time.
  client->heartbeatConfig(60000, true);
  seconds(60);
  ASSERT_EQ(sent.size(), 2u);
  sent[1].answer({});
  seconds(1);
  ASSERT_EQ(sent.size(), 3u);
  std::string heard;
  client->noticeCame().add({scope, [&] { heard += "push"; }});
  sent[2].reply(R"({"result":"SUCCESS","client_time":1,"server_time":50000,"app_event_flag":2})");
  EXPECT_NEAR(double(profile::Calendar::getServerTime()), 50000, 1);
  EXPECT_EQ(heard, "push");

  // If the device slept while the answer was on its way, the time in it is too old to be used.
  client->checkOnline([](int) {});
  platform::Clock::step(double(kDay));
  sent.back().reply(R"({"result":"SUCCESS","server_time":50000})");
  EXPECT_NEAR(double(profile::Calendar::getServerTime()), 50000 + double(kDay) / 1000, 1);
}

TEST_F(ClientTest, WithoutAPeriodThereIsNoHeartbeat) {
  client->heartbeatConfig(0, false);
  signIn();
  seconds(70);
  EXPECT_TRUE(sent.empty());
}

TEST_F(ClientTest, AnUnansweredHeartbeatEndsTheSessionWhereThatIsSet) {
  struct Case {
    bool isSet, isBattle;
    const char* told;
  };
  for (const Case& c : {Case{true, false, "out "}, {true, true, ""}, {false, false, ""}}) {
    client->heartbeatConfig(60000, c.isSet);
    client->isBattle = [&] { return c.isBattle; };
    signIn();
    auto whole = client->transport;
    loseAll();
    seconds(90);
    EXPECT_EQ(told, c.told) << c.isSet << c.isBattle;
    client->forgetSession();
    client->transport = whole;
  }
}

TEST_F(ClientTest, PlainRequestsGoOutTwelveTimes) {
  Server server;
  server.put("/json", R"({"a":1})");
  server.put("/page", "<html>");
  int answers = 0;
  auto fetch = [&](const char* path, bool expected) {
    auto answered = [&, expected](bool good, const Value& value) {
      ++answers;
      EXPECT_EQ(good, expected);
      EXPECT_EQ(value["a"].integer(), expected);
    };
    FetchUrl::getInstance().request(server.url + path, {}, {scope, answered});
  };
  fetch("/json", true);
  turnUntil([&] { return answers == 1; });
  fetch("/page", false);
  for (int resend = 0; resend < 11; ++resend) {
    turnUntil([] { return std::isfinite(platform::Timers::nextDue()); });  // failed again, and waits to be resent
    EXPECT_EQ(answers, 1);
    platform::Loop::runOnce(1000);
  }
  turnUntil([&] { return answers == 2; });
  FetchUrl::destroy();
}
