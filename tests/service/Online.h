#pragma once
// The game service and its players, in one process and in stepped time.
#include "Sandbox.h"
#include "platform/loop/Loop.h"
#include "rules/online/Client.h"
#include "service/Service.h"

struct Online : Sandbox {
  void SetUp() override {
    Sandbox::SetUp();
    platform::Clock::stepByHand(1'930'000'000'000);
    restart();
  }
  void TearDown() override {
    service = nullptr;
    Sandbox::TearDown();
  }
  // What is on its way is lost.
  void restart() {
    service = nullptr;
    service = std::make_unique<service::Service>(service::Service::Options{.data = folder / "service.db"});
  }

  base::Ref<online::Client> player() {
    return base::make<online::Client>([this](auto& request, const online::Fields& fields, auto answered) {
      service->ask(request.path, fields, answered);
    });
  }
  // Asks, and waits for the answer.
  struct Heard {
    int code = 0;
    base::Value reply;
  };
  template <class Ask>
  Heard hear(Ask&& ask) {
    Heard heard;
    ask(online::Client::Answer{scope, [&](int code, const base::Value& reply) { heard = {code, reply}; }});
    for (int i = 0; i < 100 && !heard.code; ++i) platform::Loop::turn(10);
    return heard;
  }
  Heard ask(
      const base::Ref<online::Client>& player, const online::Request& request, const online::Client::Values& values) {
    return hear([&](auto answer) { player->ask(request, values, answer); });
  }
  base::Ref<online::Client> signedUp(const std::string& name) {
    auto made = player();
    EXPECT_EQ(hear([&](auto answer) { made->registerAccount(name, "secret", "", "", "", answer); }).code, 1);
    return made;
  }

  std::unique_ptr<service::Service> service;
  base::Scope scope;
};
