/*
 * Drives the online client without a network. The fixture gives the client a transport that stores
 * each request in `sent`, and a test answers through the stored callback, so it decides when, in
 * which order and with what text a reply comes. The outcome arrives as a code that `logAnswer`
 * appends to `log`, where the listener for the end of the session writes as well, so one string
 * shows the order of both. Time passes as `runSeconds` turns the loop, which makes resends,
 * latency and heartbeats repeatable. The last test instead lets FetchUrl send requests to a local
 * test server.
 */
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
  struct SentRequest {
    Request request;
    Fields fields;
    Client::TransportCallback answer;
    const std::string& operator[](const char* name) const { return field(fields, name); }
    // Encodes the text first, because the client takes an unencoded answer for no answer at all.
    // Tests that need such a failure call `answer` directly.
    void reply(const char* json) const { answer(xxteaEncode(json)); }
  };
  void SetUp() override {
    Sandbox::SetUp();
    client = base::make<Client>(
        [this](const Request& request, const Fields& fields, const Client::TransportCallback& answer) {
          sent.push_back({request, fields, answer});
        });
    // `initClient` sends a request at once, so `sent[0]` exists below. It is answered and removed
    // so that the tests can count their own requests from 0. The three values come back in
    // signatures, as `102here`.
    client->initClient(10, 2, "here");
    client->loggedOut().add({scope, [this](bool elsewhere) { log += elsewhere ? "elsewhere " : "out "; }});
    sent[0].answer("<html>");  // the client tests the network first, and gets the login page of a public Wi-Fi
    sent.clear();
  }
  void TearDown() override {
    // The offset isn't part of the client, so the login time of one test would otherwise shift the
    // clock of the next.
    profile::Calendar::setServerOffset({});
    Sandbox::TearDown();
  }
  Client::Callback logAnswer() {
    // Writes the code, the text of `x` and a space: code -2 with `x` = "b" gives "-2b ", and a
    // reply without `x` gives just "-2 ".
    return {scope, [this](int code, const Value& reply) { log += std::to_string(code) + reply["x"].text() + ' '; }};
  }
  void login() {
    client->login("anna", "secret", logAnswer());
    sent.back().reply(
        R"({"result":"SUCCESS","account_info":{"id":7},"game_info":{"login_token":"t","login_time":1000}})");
    sent.clear();
    log.clear();
  }
  void runSeconds(int count) {
    // Ten turns of 100 ms make a second, so timers that start one another still run close to their
    // times.
    for (int i = 0; i < count * 10; ++i) platform::Loop::runOnce(100);
  }
  void loseAnswers() {  // from now on, each request fails immediately
    // The answer comes inside the call, so a client method may report its failure before it
    // returns.
    client->transport = [this](const Request& request, const Fields& fields, const Client::TransportCallback& answer) {
      sent.push_back({request, fields, answer});
      answer({});
    };
  }

  base::Scope scope;
  base::Ref<Client> client;
  std::vector<SentRequest> sent;
  std::string log;
};

}  // namespace

TEST_F(ClientTest, SignsTheValuesOfRequests) {
  // The values are joined in the order of the fields, without names or separators, and the key
  // follows at the end.
  auto signature = [](std::string text) { return platform::md5(text.append(core::GameKey)); };
  client->registerAccount("anna", "secret", "", "", "", {});
  EXPECT_EQ(sent[0]["sign"], signature("annasecret102here" + sent[0]["_request"] + "en"));
  client->saveLog(1, 2);
  EXPECT_EQ(sent[1]["sign"], signature("1200hereen"));
  login();
  client->saveAccountInfo({}, "Anna B", {});
  // User 7 and token "t" come from the reply in `login`, then the name and the language "en": "7t"
  // + "Anna B" + "en".
  EXPECT_EQ(sent[0]["sign"], signature("7tAnna Ben"));
  EXPECT_EQ(sent[0].fields.size(), 6u);  // no e-mail, but `_random` and `_language`
  // An object such as the client has no JSON form. The answer is -5 at once and nothing is sent,
  // so `sent` still holds one request.
  client->saveDataList(Value::record({{"1", Value(client)}}), logAnswer());
  EXPECT_EQ(log, "-5 ");
  EXPECT_EQ(sent.size(), 1u);
  EXPECT_EQ(readForm("a=1+%C3%A4&b=&&c")[0].second, "1 ä");
}

TEST_F(ClientTest, ReportsACodeForEachReply) {
  EXPECT_FALSE(client->networkConnected());
  login();
  EXPECT_TRUE(client->networkConnected());
  // Just the exact word SUCCESS gives 1. Other JSON gives -2, while null and text that isn't JSON
  // give -3. TOKEN_ERROR has to be the last case, since it ends the session.
  const std::pair<const char*, const char*> cases[] = {
      {R"({"result":"SUCCESS","x":"a"})", "1a "},
      {R"({"result":"success","x":"b"})", "-2b "},
      {R"({"x":"c"})", "-2c "},
      {"[1]", "-2 "},
      {"null", "-3 "},
      {"<html>", "-3 "},
      {R"({"result":"TOKEN_ERROR","x":"d"})", "-1d elsewhere "}};
  for (auto [reply, expected] : cases) {
    log.clear();
    client->loadData("1", logAnswer());
    sent.back().reply(reply);
    EXPECT_EQ(log, expected) << reply;
  }
  EXPECT_FALSE(client->isLogin());
  client->loadData("1", logAnswer());
  sent.back().answer(R"({"result":"SUCCESS"})");  // not encrypted, so it counts as no answer
  // Nothing is added yet, because an unanswered request is first sent again before its callback
  // hears of it.
  EXPECT_EQ(log, "-1d elsewhere ");
}

TEST_F(ClientTest, SendsUnansweredRequestsSixTimes) {
  login();
  loseAnswers();
  client->loadData("1", logAnswer());
  runSeconds(4);
  EXPECT_EQ(sent.size(), 5u);
  EXPECT_EQ(log, "");
  runSeconds(50);
  EXPECT_EQ(sent.size(), 6u);
  EXPECT_EQ(log, "-4 ") << "a request that only reads doesn't end the session";
  // The signature stays equal although `_random` changes, so `_random` isn't among the signed
  // values.
  EXPECT_EQ(sent[0]["sign"], sent[5]["sign"]);
  EXPECT_NE(sent[0]["_random"], sent[5]["_random"]);

  int attempts = 0;
  // A transport that throws counts as a failed attempt: six tries, then -4, as with a lost answer.
  client->transport = [&](auto&&...) {
    ++attempts;
    throw std::invalid_argument("can't be sent");
  };
  client->loadData("1", logAnswer());
  runSeconds(5);
  EXPECT_EQ(attempts, 6);
  EXPECT_EQ(log, "-4 -4 ");
}

TEST_F(ClientTest, GivesUpSoonWhileThePlayerHasToWait) {
  client->login("anna", "secret", logAnswer());
  std::string number = sent[0]["_request"];
  runSeconds(15);  // the longest time that a player has to wait
  // After 15 s of waiting, the first failure is final. The callback gets -4 at once, and the next
  // five seconds bring no second attempt.
  sent[0].answer({});
  EXPECT_EQ(log, "-4 ");
  runSeconds(5);
  EXPECT_EQ(sent.size(), 1u);
  client->login("anna", "secret", {});  // keeps the number, since the service may have handled the first request
  EXPECT_EQ(sent[1]["_request"], number);
  // The second login has taken over the kept number and hasn't failed itself, so the third gets a
  // new one.
  client->login("anna", "secret", {});
  EXPECT_NE(sent[2]["_request"], number);

  // Uploads and scores have further fields after the number, which differ when the request is sent again.
  const Request upload{"/upload/", "", Once | Upload | WithWeek};
  for (int i = 0; i < 2; ++i) {
    client->ask(upload, {}, {});
    sent.back().answer({});
  }
  EXPECT_EQ(sent[4]["_request"], sent[3]["_request"]);
  EXPECT_NE(sent[4]["_order"], sent[3]["_order"]);

  login();  // requests about friends' letters block the screen as well
  client->sendMessage(0, "bert", Client::PROGRAM, "{}", logAnswer());
  client->receiveMessage(Client::PROGRAM, 0, 9, logAnswer());
  client->deleteMessage(5, logAnswer());
  runSeconds(15);
  // Goes through a copy, since an answer can make the client send again, which would change `sent`
  // during the loop.
  for (const SentRequest& one : std::vector(sent)) one.answer({});
  EXPECT_EQ(log, "-4 -4 -4 ");
}

TEST_F(ClientTest, SixFailedSavesInARowEndTheSession) {
  login();
  loseAnswers();
  // A save isn't sent again but reports -4 within the call. The sixth failure logs its -4 first
  // and "out" afterwards, and the seventh doesn't end the session a second time.
  for (int i = 0; i < 5; ++i) client->saveData(1, "5", logAnswer());
  EXPECT_EQ(log, "-4 -4 -4 -4 -4 ");
  client->saveData(1, "5", logAnswer());
  client->saveData(1, "5", logAnswer());
  EXPECT_EQ(log, "-4 -4 -4 -4 -4 -4 out -4 ");

  login();
  bool isBattle = true;
  client->isBattle = [&] { return isBattle; };
  // Nine failures exceed the limit of six, but a battle isn't interrupted. The first failure after
  // it ends the session.
  for (int i = 0; i < 9; ++i) client->saveData(1, "5", {});
  EXPECT_TRUE(client->isLogin());
  isBattle = false;
  client->saveData(1, "5", {});
  EXPECT_FALSE(client->isLogin());
}

TEST_F(ClientTest, LateAnswerDoesntEndTheNextSession) {
  login();
  client->loadData("1", logAnswer());
  // Copied, because `login` empties `sent`.
  ClientTest::SentRequest old = sent[0];
  client->forgetSession();
  login();
  old.reply(R"({"result":"TOKEN_ERROR"})");
  EXPECT_EQ(log, "-1 ");
  EXPECT_TRUE(client->isLogin());

  client->logout(logAnswer());
  sent.back().reply(R"({"result":"TOKEN_ERROR"})");  // the service had already ended the session
  EXPECT_EQ(log, "-1 1 ");
  EXPECT_FALSE(client->isLogin());
}

TEST_F(ClientTest, LoginNeedsAToken) {
  client->login("anna", "secret", logAnswer());
  // The code is 1 but no session begins, so a caller can't conclude from the code alone that the
  // player is logged in.
  sent[0].reply(R"({"result":"SUCCESS","account_info":{"id":7}})");
  EXPECT_EQ(log, "1 ");
  EXPECT_FALSE(client->isLogin());
}

TEST_F(ClientTest, KeepsTheServicesTimeIfTheDevicesClockChanges) {
  constexpr std::int64_t kDay = 24 * 60 * 60 * 1000, kLogin = 1'930'000'000;
  platform::Clock::setWall(100'000);
  EXPECT_EQ(profile::Calendar::getServerTime(), 100);
  client->login("anna", "secret", logAnswer());
  runSeconds(2);
  sent[0].reply(
      R"({"result":"SUCCESS","account_info":{"id":7},"game_info":{"login_token":"t","login_time":1930000000}})");
  EXPECT_EQ(profile::Calendar::getServerTime(), kLogin + 1);  // 1 s later: 2 s minus the latency of 1 s
  for (std::int64_t days : {-30, 365}) {
    // Moves the wall clock 30 days back, then 365 days forward from there. The service's time must
    // not follow it.
    platform::Clock::setWall(platform::Clock::wall() + days * kDay);
    EXPECT_EQ(profile::Calendar::getServerTime(), kLogin + 1);
  }

  // If a heartbeat is sent again, the transit time is measured from the last attempt.
  client->heartbeatConfig(60000, true);
  runSeconds(60);
  ASSERT_EQ(sent.size(), 2u);
  sent[1].answer({});
  runSeconds(1);
  ASSERT_EQ(sent.size(), 3u);
  std::string events;
  client->noticeCame().add({scope, [&] { events += "push"; }});
  sent[2].reply(R"({"result":"SUCCESS","client_time":1,"server_time":50000,"app_event_flag":2})");
  EXPECT_NEAR(double(profile::Calendar::getServerTime()), 50000, 1);
  EXPECT_EQ(events, "push");

  // If the device slept while the answer was on its way, the time in it is too old to be used.
  client->checkOnline([](int) {});
  // A day is 86400 s, so the expected time is 136400. Taking over the late answer would set it
  // back to 50000.
  platform::Clock::step(double(kDay));
  sent.back().reply(R"({"result":"SUCCESS","server_time":50000})");
  EXPECT_NEAR(double(profile::Calendar::getServerTime()), 50000 + double(kDay) / 1000, 1);
}

TEST_F(ClientTest, SendsNoHeartbeatWithoutAPeriod) {
  client->heartbeatConfig(0, false);
  login();
  runSeconds(70);
  EXPECT_TRUE(sent.empty());
}

TEST_F(ClientTest, UnansweredHeartbeatEndsTheSessionIfConfigured) {
  struct Case {
    bool isSet, isBattle;
    const char* log;
  };
  // The session ends only if the setting is on and no battle is running.
  for (const Case& c : {Case{true, false, "out "}, {true, true, ""}, {false, false, ""}}) {
    client->heartbeatConfig(60000, c.isSet);
    client->isBattle = [&] { return c.isBattle; };
    login();
    auto usualTransport = client->transport;
    loseAnswers();
    runSeconds(90);
    EXPECT_EQ(log, c.log) << c.isSet << c.isBattle;
    client->forgetSession();
    // The next round's `login` needs a transport that leaves the answer to the test.
    client->transport = usualTransport;
  }
}

TEST_F(ClientTest, SendsPlainRequestsTwelveTimes) {
  Server server;
  server.put("/json", R"({"a":1})");
  server.put("/page", "<html>");
  int answers = 0;
  auto fetch = [&](const char* path, bool expected) {
    // `expected` is copied, since `fetch` returns before the answer comes. It also serves as the
    // number: `a` is 1 in the JSON, and reads as 0 after a failure.
    auto callback = [&, expected](bool good, const Value& value) {
      ++answers;
      EXPECT_EQ(good, expected);
      EXPECT_EQ(value["a"].integer(), expected);
    };
    FetchUrl::getInstance().request(server.url + path, {}, {scope, callback});
  };
  fetch("/json", true);
  waitUntil([&] { return answers == 1; });
  fetch("/page", false);
  // One attempt and eleven resends make twelve. A finite due time means that a resend is waiting,
  // and turning the loop by 1000 ms starts it.
  for (int resend = 0; resend < 11; ++resend) {
    waitUntil([] { return std::isfinite(platform::Timers::nextDue()); });  // failed again, and waits to be resent
    EXPECT_EQ(answers, 1);
    platform::Loop::runOnce(1000);
  }
  waitUntil([&] { return answers == 2; });
  FetchUrl::destroy();
}
