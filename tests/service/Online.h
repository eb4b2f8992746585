#pragma once
// The game service and its players, in one process and in stepped time.
#include "Sandbox.h"
#include "platform/data/Json.h"
#include "platform/loop/Loop.h"
#include "rules/profile/Calendar.h"
#include "service/Connection.h"

struct Online : Sandbox {
  void SetUp() override {
    Sandbox::SetUp();
    setenv("TZ", "UTC", 1);  // weeks and the operator's dates are told below
    tzset();
    platform::Clock::stepByHand(1'930'039'200'000);  // Friday, the 28th of February 2031, at ten
    restart();
  }
  void TearDown() override {
    service = nullptr;
    profile::Calendar::setServerOffset({});
    Sandbox::TearDown();
  }
  // What is on its way is lost.
  void restart() {
    service = nullptr;
    service = std::make_unique<service::Service>(service::Service::Options{
        .data = folder / "service.db", .tables = folder, .storeKey = storeKey, .networks = networks});
  }

  base::Ref<online::Client> player(const std::string& from = "") {  // an address; none: this machine
    return base::make<online::Client>([this, from](auto& request, const online::Fields& fields, const auto& answered) {
      connection.ask(*service, request, fields, answered, from);
    });
  }
  base::Ref<online::Client> signedUp(
      const std::string& name, const std::string& inviteCode = "", const std::string& from = "") {
    auto made = player(from);
    EXPECT_EQ(hear([&](auto answer) { made->registerAccount(name, "secret", "", "", inviteCode, answer); }).code, 1);
    return made;
  }

  // Asks, and waits for the answer.
  struct Heard {
    int code = 0;
    base::Value reply;
    std::string result() const { return reply["result"].text(); }
  };
  template <class Ask>
  Heard hear(Ask&& ask) {
    Heard heard;
    ask(online::Client::Callback{scope, [&](int code, const base::Value& reply) { heard = {code, reply}; }});
    for (int i = 0; i < 1000 && !heard.code; ++i) platform::Loop::runOnce(50);
    return heard;
  }
  Heard ask(
      const base::Ref<online::Client>& player, const online::Request& request,
      const online::Client::Values& values = {}) {
    return hear([&](auto answer) { player->ask(request, values, answer); });
  }

  // Words of the host that a match carries to both: magic of dying units, with a number in it. Of all others the type
  // is heard.
  static base::Value word(int number) {
    auto magic =
        base::Value::record({{"magicID", 861}, {"magicRangeType", 1000}, {"targetCol", number}, {"targetRow", 0}});
    return base::Value::list({*platform::writeJson(magic)});
  }
  static std::string heardWord(const std::string& type, const base::Value& values) {
    if (type != "NTF_MAGIC_USED") return type + " ";
    return (*platform::parseJson(values.at(1).text()))["targetCol"].text() + " ";
  }

  std::unique_ptr<service::Service> service;
  service::Connection connection;
  std::string storeKey;
  service::Accounts::Networks networks;
  base::Scope scope;
};
