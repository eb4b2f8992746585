#include "service/Web.h"

#include "base/Log.h"
#include "engine/core/TimeUtil.h"
#include "platform/files/Request.h"
#include "service/Online.h"
#include "service/Process.h"

using namespace online;
using ProcessTest = Sandbox;

namespace {

struct WebTest : Online {
  void TearDown() override {
    for (int peer : peers) close(peer);
    Online::TearDown();
  }

  // Sends a request through the proxy, except for its last byte. Returns the connection, whose buffer is so small that
  // the service can't send a long reply before the test reads it.
  int begin(service::Web& web, const std::string& from, std::string_view path, const std::string& body) {
    sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(web.port()), .sin_addr = {htonl(INADDR_LOOPBACK)}};
    int peer = peers.emplace_back(socket(AF_INET, SOCK_STREAM, 0)), buffer = 4096;
    setsockopt(peer, SOL_SOCKET, SO_RCVBUF, &buffer, sizeof buffer);
    EXPECT_EQ(connect(peer, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    std::string text = fmt::format(
        "POST {} HTTP/1.1\r\nHost: x\r\nConnection: close\r\nX-Forwarded-For: 6.6.6.6, {}\r\nContent-Length: {}\r\n\r\n"
        "{}",
        path, from, body.size(), body.substr(0, body.size() - 1));
    for (std::size_t sent = 0; sent < text.size(); web.runOnce(1))
      sent += std::size_t(std::max<ssize_t>(::send(peer, text.data() + sent, text.size() - sent, MSG_DONTWAIT), 0));
    run(web);
    return peer;
  }
  static void finish(int peer) { ::send(peer, "x", 1, MSG_NOSIGNAL); }
  static void run(service::Web& web) {
    for (int i = 0; i < 20; ++i) {
      web.runOnce(1);
      platform::Clock::step(1);
    }
  }
  static bool isAnswered(int peer) {
    char byte;
    return recv(peer, &byte, 1, MSG_DONTWAIT | MSG_PEEK) == 1;
  }

  // Registers a player with a large profile, and returns a request that loads it. The service needs some 20 ms for the
  // reply of 400 KB.
  std::string slowRequest() {
    auto anna = registerPlayer("anna");
    std::string record;
    while (record.size() < 250'000) record += randomId();
    for (int key : {998, 999}) ask(anna, kSaveData, {key, record});
    ask(anna, kLoadData, {"998,999"});
    std::string form;
    for (auto& [name, value] : sentFields) form += name + "=" + value + "&";
    return form + "x";
  }
  std::vector<int> peers;
};

}  // namespace

// Uses real sockets.
TEST_F(WebTest, PlayerReachesTheServiceOverTheNetwork) {
  setenv("http_proxy", "http://127.0.0.1:1", true);  // connections to this machine must ignore the proxy
  service::Web web(*service, {.packs = folder / "packs"});
  EXPECT_THROW(service::Web(*service, {.port = web.port()}), std::runtime_error);  // the port is in use
  const std::string address = "127.0.0.1:" + std::to_string(web.port());
  config::ConfigDynamic::GAME_SERVICE_URL = "http://" + address;
  auto client = base::make<Client>(&Client::sendByHttp);
  int result = 0;
  std::string record(200'000, '%'), loaded;
  auto ask = [&](auto&& start) {
    result = 0;
    auto callback = [&](int code, const base::Value& reply) {
      result = code;
      loaded = reply["data_list"].at(0).at(1).text();
    };
    start(Client::Callback{scope, callback});
    while (!result) {
      web.runOnce(1);
      platform::Clock::step(1);
    }
    EXPECT_EQ(result, 1);
  };
  ask([&](auto answer) { client->registerAccount("anna", "secret", "", "", "", answer); });
  ask([&](auto answer) { client->saveData(998, record, answer); });
  ask([&](auto answer) { client->loadData("998", answer); });
  EXPECT_EQ(loaded, record);
  EXPECT_TRUE(client->networkConnected());

  std::filesystem::create_directory(folder / "packs");
  std::ofstream(folder / "packs/help.zip") << "pack";
  auto fetch = [&](const std::string& path, const std::string& from = "") {
    std::string response;
    platform::Request::start(
        scope, "http://" + (from.empty() ? address : from) + path, [&](const platform::Response& answer) {
          response = std::to_string(answer.status) + std::string(base::asText(answer.body));
        });
    while (response.empty()) {
      web.runOnce(1);
      platform::Clock::step(1);
    }
    return response;
  };
  EXPECT_EQ(fetch("/packs/help.zip"), "200pack");
  for (const std::string& path :
       {std::string(), std::string("none"), std::string("%2e%2e%2fservice.db"), std::string(999, 'x')})
    EXPECT_EQ(fetch("/packs/" + path), "404") << path;

  EXPECT_EQ(fetch("/time/"), "200" + std::to_string(core::TimeUtil::getCurLocalTimeSecond()));
  unsetenv("http_proxy");

  // `VELBROOK_CONNECT` redirects the game's fixed address to another port, since each user of a computer has their own
  // service.
  setenv("VELBROOK_CONNECT", ("127.0.0.2:8765:" + address).c_str(), true);
  EXPECT_EQ(fetch("/packs/help.zip", "127.0.0.2:8765"), "200pack");
  unsetenv("VELBROOK_CONNECT");
}

// Anybody can log in to the fake network without a password. A proxy on this machine passes on requests from strangers.
TEST_F(WebTest, OnlyThisMachineCanUseTheFakeNetwork) {
  std::ofstream(folder / "people") << "Anna\n";
  service::FakeNetwork network(folder / "people", "", "");
  service::Web web(*service, {.network = &network});
  auto showsLogin = [&](const std::string& player) {
    std::optional<std::string> page;
    platform::Request::Options options;
    if (!player.empty()) options.headers = {{"X-Forwarded-For", player}};
    platform::Request::start(
        scope, fmt::format("http://127.0.0.1:{}/network/sign-in", web.port()),
        [&](const platform::Response& answer) { page = base::asText(answer.body); }, options);
    while (!page) {
      web.runOnce(1);
      platform::Clock::step(1);
    }
    return page->find("Anna") != page->npos;
  };
  EXPECT_TRUE(showsLogin(""));
  for (const char* player : {"6.6.6.6", "2001:db8::1", "127.0.0.1, 6.6.6.6"})
    EXPECT_FALSE(showsLogin(player)) << player;
}

// Unfinished requests may take 400 kB together. Beyond that, the client that uses most loses requests. All strangers
// here count as one client, since their addresses begin with the same 48 bits.
TEST_F(WebTest, UnfinishedRequestsCantFillTheMemory) {
  service::Web web(*service, {.maxBodyBytes = 400'000});
  auto isServed = [&](int peer) {
    finish(peer);
    run(web);
    return isAnswered(peer);
  };
  int player = begin(web, "10.0.0.2", "/login/", std::string(90'000, 'x'));
  std::vector<int> strangers;
  for (int i = 0; i < 9; ++i)
    strangers.push_back(begin(web, fmt::format("2001:db8:0:{}00::1", i), "/login/", std::string(60'000, 'x')));
  EXPECT_TRUE(isServed(player));
  EXPECT_LT(std::ranges::count_if(strangers, isServed), 9);
}

// There are 30 connections, and two strangers want 15 each. They lose requests, but a school and new players don't.
TEST_F(WebTest, UnfinishedRequestsCantFillTheConnections) {
  service::Web web(*service, {.maxConnections = 30});
  auto isServed = [&](int peer) {
    finish(peer);
    run(web);
    return isAnswered(peer);
  };
  std::vector<int> pupils, strangers;
  for (int i = 0; i < 5; ++i) pupils.push_back(begin(web, "10.0.0.2", "/login/", "xx"));
  for (int i = 0; i < 30; ++i) strangers.push_back(begin(web, i % 2 ? "10.0.0.3" : "10.0.0.4", "/login/", "xx"));
  EXPECT_TRUE(isServed(begin(web, "10.0.0.5", "/login/", "xx")));
  EXPECT_EQ(std::ranges::count_if(pupils, isServed), 5);
  // Each stranger can have eight requests, which leaves eight connections free.
  EXPECT_EQ(std::ranges::count_if(strangers, isServed), 16);
}

// The same limit applies to replies that nobody reads.
TEST_F(WebTest, UnreadRepliesCantFillTheMemory) {
  service::Web web(*service, {.maxBodyBytes = 1'500'000});
  const std::string request = slowRequest();
  auto load = [&](const std::string& from) {
    int peer = begin(web, from, kLoadData.path, request);
    finish(peer);
    run(web);
    return peer;
  };
  auto readReply = [&](int peer) {
    std::string reply(1'000'000, ' ');
    std::size_t length = 0;
    for (int i = 0; i < 2000; ++i) {
      length += std::size_t(std::max<ssize_t>(recv(peer, &reply[length], reply.size() - length, MSG_DONTWAIT), 0));
      web.runOnce(0);
    }
    return length;
  };
  int player = load("10.0.0.2");
  std::vector<int> strangers;
  for (int i = 0; i < 6; ++i) strangers.push_back(load("10.0.0.3"));
  const std::size_t whole = readReply(player);
  EXPECT_GT(whole, 300'000);
  auto served = std::ranges::count(strangers, whole, readReply);
  EXPECT_GT(served, 0);
  EXPECT_LT(served, 5);
}

TEST_F(WebTest, SlowRequestsDelayOnlyTheirAddress) {
  service::Web web(*service, {});
  const std::string request = slowRequest();
  std::vector<int> strangers;
  for (int i = 0; i < 10; ++i)
    strangers.push_back(begin(web, i % 2 ? "10.0.0.3" : "10.0.0.4", kLoadData.path, request));
  int player = begin(web, "10.0.0.2", "/login/", "x");
  std::ranges::for_each(strangers, finish);
  finish(player);
  while (!isAnswered(player)) web.runOnce(1);
  EXPECT_LT(std::ranges::count_if(strangers, isAnswered), 6);

  // The log says how long the last stranger has waited.
  while (!std::ranges::all_of(strangers, isAnswered)) {
    platform::Clock::step(1000);
    web.runOnce(1);
  }
  platform::Clock::step(60'000);
  web.runOnce(1);
  const std::string line = base::recentLog().back();
  EXPECT_GE(std::atoi(line.substr(line.rfind("reply ") + 6).c_str()), 1000) << line;
}

// `bench/service.cpp` does the same with 200 kills.
TEST_F(ProcessTest, KilledServiceKeepsAllThatItHasConfirmed) {
  Kills kills(4, folder / "killed.db");
  EXPECT_GT(kills.confirmed, 0);
  EXPECT_EQ(kills.lost, 0);
  // Other users of the server can't read the data.
  EXPECT_EQ(std::filesystem::status(folder / "killed.db").permissions(), std::filesystem::perms(0600));
}
