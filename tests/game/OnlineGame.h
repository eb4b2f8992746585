#pragma once
// Runs the whole game and the game service in one process. Tests can break the connection between them. An empty scene
// replaces the menu.
#include "game/RunningGame.h"
#include "game/online/Login.h"
#include "rules/profile/Player.h"
#include "service/Connection.h"

struct OnlineGame : RunningGame {
  using Client = online::Client;
  using Player = profile::Player;
  using Connection = service::Connection;
  using LoginRequest = online::LoginRequest;

  void SetUp() override {
    RunningGame::SetUp();
    service = std::make_unique<service::Service>(service::Service::Options{.tables = tables()});
    Client::gameTransport() =
        [this](auto& request, const online::Fields& fields, const Client::TransportCallback& callback) {
          requestedPaths += std::string(request.path) + ' ';
          connection.ask(*service, request, fields, callback);
        };
    Client::destroy();  // the next client will use the transport above
    install();
    ASSERT_TRUE(start());
    scenes::services().menu.make = [this](const scenes::Menu&, const scenes::Done& built) {
      struct Menu : scenes::Scene {
        explicit Menu(OnlineGame& test) : test(test) {}
        void interrupted() override { ++test.interruptions; }
        void leaving() override { ++test.departures; }
        OnlineGame& test;
      };
      built();
      return base::make<Menu>(*this);
    };
    connection = {};
  }
  void TearDown() override {
    RunningGame::TearDown();
    service = nullptr;
  }
  virtual std::filesystem::path tables() { return "content/data"; }  // folder with the service's tables

  int login(LoginRequest::Kind kind = LoginRequest::Existing, const std::string& inviteCode = "") {
    int logins = -1;
    online::Login::login(
        {.kind = kind, .name = "anna", .password = "secret", .inviteCode = inviteCode},
        [&](int count) { logins = count; });
    for (int i = 0; i < 2000 && logins < 0; ++i) runFrames();
    EXPECT_TRUE(platform::Stage::current()->input());
    EXPECT_EQ(logins > 0, bool(Player::onlineUserData));
    return logins;
  }
  bool logout() {
    bool isLoggedOut = false;
    online::Login::logout([&] { isLoggedOut = true; });
    for (int i = 0; i < 1000 && !(isLoggedOut || platform::Stage::current()->input()); ++i) runFrames();
    EXPECT_EQ(isLoggedOut, !Player::onlineUserData);
    return isLoggedOut;
  }
  void play(bool asGuest = false) {
    scenes::services().enterGame({.mode = 1, .account = asGuest ? "" : "anna"});
    for (int i = 0; i < 1000 && !scenes::isInHudMenu(); ++i) runFrames();
    EXPECT_TRUE(scenes::isInHudMenu());
  }

  std::unique_ptr<service::Service> service;
  Connection connection{.state = Connection::Cut};  // offline during the start, so that the login form stays closed
  std::string requestedPaths;
  int interruptions = 0, departures = 0;  // how often the menu was informed
};
