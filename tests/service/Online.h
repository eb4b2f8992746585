#pragma once
// Fixture with the game service and its players in one process, and a clock that is stepped by hand.
#include "Sandbox.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/GameEnds.h"
#include "platform/data/Json.h"
#include "platform/loop/Loop.h"
#include "rules/profile/Calendar.h"
#include "service/Connection.h"

struct Online : Sandbox {
  void SetUp() override {
    Sandbox::SetUp();
    setenv("TZ", "UTC", 1);  // the tests expect weeks and dates in UTC
    tzset();
    platform::Clock::stepByHand(1'930'039'200'000);  // Friday, February 28, 2031, 10:00
    config::ConfigDynamic::GAME_SERVICE_URL = "https://velbrook.example";
    restart();
  }
  void TearDown() override {
    core::endGame();
    service = nullptr;
    profile::Calendar::setServerOffset({});
    Sandbox::TearDown();
  }
  // Restarts the service with the same data. Requests that are still unanswered get no answer.
  void restart() {
    service = nullptr;
    service = std::make_unique<service::Service>(service::Service::Options{
        .data = folder / "service.db", .tables = folder, .storeKey = storeKey, .networks = networks});
  }

  base::Ref<online::Client> player(const std::string& from = "") {  // `from`: IP address; empty for this machine
    return base::make<online::Client>([this, from](auto& request, const online::Fields& fields, const auto& callback) {
      connection.ask(*service, request, sentFields = fields, callback, from);
    });
  }
  base::Ref<online::Client> registerPlayer(
      const std::string& name, const std::string& inviteCode = "", const std::string& from = "") {
    auto made = player(from);
    EXPECT_EQ(
        awaitAnswer([&](auto answer) { made->registerAccount(name, "secret", "", "", inviteCode, answer); }).code, 1);
    return made;
  }

  // Sends a request, and runs the main loop until the answer has come.
  struct ReceivedAnswer {
    int code = 0;
    base::Value reply;
    std::string result() const { return reply["result"].text(); }
  };
  template <class Ask>
  ReceivedAnswer awaitAnswer(Ask&& ask) {
    ReceivedAnswer received;
    ask(online::Client::Callback{scope, [&](int code, const base::Value& reply) { received = {code, reply}; }});
    for (int i = 0; i < 1000 && !received.code; ++i) platform::Loop::runOnce(50);
    return received;
  }
  ReceivedAnswer ask(
      const base::Ref<online::Client>& player, const online::Request& request,
      const online::Client::Values& values = {}) {
    return awaitAnswer([&](auto answer) { player->ask(request, values, answer); });
  }

  // Tests of rooms number their messages, to see which ones arrive: they send `NTF_MAGIC_USED` with the number as the
  // target's column. `magicMessage` returns the values of such a message. `describeMessage` returns its number, or the
  // type of any other message.
  static base::Value magicMessage(int number) {
    auto magic =
        base::Value::record({{"magicID", 861}, {"magicRangeType", 1000}, {"targetCol", number}, {"targetRow", 0}});
    return base::Value::list({*platform::writeJson(magic)});
  }
  static std::string describeMessage(const std::string& type, const base::Value& values) {
    if (type != "NTF_MAGIC_USED") return type + " ";
    return (*platform::parseJson(values.at(1).text()))["targetCol"].text() + " ";
  }

  std::unique_ptr<service::Service> service;
  service::Connection connection;
  online::Fields sentFields;  // those of the last request
  std::string storeKey;
  service::Accounts::Networks networks;
  base::Scope scope;
};
