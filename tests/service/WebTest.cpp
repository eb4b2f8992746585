#include "service/Web.h"

#include "platform/files/Request.h"
#include "service/Online.h"
#include "service/Process.h"

using namespace online;
using WebTest = Online;
using ProcessTest = Sandbox;

// Uses real sockets.
TEST_F(WebTest, PlayerReachesTheServiceOverTheNetwork) {
  setenv("http_proxy", "http://127.0.0.1:1", true);  // connections to this machine must ignore the proxy
  service::Web web(*service, {.packs = folder / "packs"});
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
  auto send = [&](const std::string& from, std::size_t size) {
    sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(web.port()), .sin_addr = {htonl(INADDR_LOOPBACK)}};
    int peer = socket(AF_INET, SOCK_STREAM, 0);
    EXPECT_EQ(connect(peer, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    std::string text = fmt::format(
        "POST /login/ HTTP/1.1\r\nHost: x\r\nX-Forwarded-For: 6.6.6.6, {}\r\nContent-Length: {}\r\n\r\n{}", from,
        size + 1, std::string(size, 'x'));
    for (std::size_t sent = 0; sent < text.size(); web.runOnce(1))
      sent += std::size_t(std::max<ssize_t>(::send(peer, text.data() + sent, text.size() - sent, MSG_DONTWAIT), 0));
    for (int i = 0; i < 20; ++i) web.runOnce(1);
    return peer;
  };
  auto isAnswered = [&](int peer) {
    ::send(peer, "x", 1, MSG_NOSIGNAL);
    for (int i = 0; i < 20; ++i) {
      web.runOnce(1);
      platform::Clock::step(1);
    }
    char byte;
    return recv(peer, &byte, 1, MSG_DONTWAIT) == 1;
  };
  int player = send("10.0.0.2", 90'000);
  std::vector<int> strangers;
  for (int i = 0; i < 9; ++i) strangers.push_back(send(fmt::format("2001:db8:0:{}00::1", i), 60'000));
  EXPECT_TRUE(isAnswered(player));
  EXPECT_LT(std::ranges::count_if(strangers, isAnswered), 9);
  for (int peer : strangers) close(peer);
  close(player);
}

// `bench/service.cpp` does the same with 200 kills.
TEST_F(ProcessTest, KilledServiceKeepsAllThatItHasConfirmed) {
  Kills kills(4, folder / "killed.db");
  EXPECT_GT(kills.confirmed, 0);
  EXPECT_EQ(kills.lost, 0);
}
