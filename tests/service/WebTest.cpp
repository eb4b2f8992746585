#include "service/Web.h"

#include "platform/files/Request.h"
#include "service/Online.h"
#include "service/Process.h"

using namespace online;

// Over real sockets, in real time.
TEST_F(Online, APlayerReachesTheServiceOverTheNet) {
  service::Web web(*service, {.packs = folder / "packs"});
  auto overTheNet = [&](const Request& request, const Fields& fields, const Client::Answered& answered) {
    platform::Request::start(
        scope, "http://127.0.0.1:" + std::to_string(web.port()) + std::string(request.path),
        [=](const platform::Answer& answer) {
          answered(answer.good ? std::optional(std::string(base::asText(answer.body))) : std::nullopt);
        },
        {.fields = fields, .post = !(request.flags & Plain)});
  };
  auto client = base::make<Client>(overTheNet);
  int heard = 0;
  std::string record(200'000, '%'), loaded;
  auto ask = [&](auto&& start) {
    heard = 0;
    start(Client::Answer{scope, [&](int code, const base::Value& reply) {
                           heard = code, loaded = reply["data_list"].at(0).at(1).text();
                         }});
    while (!heard) web.turn(1), platform::Clock::step(1);
    EXPECT_EQ(heard, 1);
  };
  ask([&](auto answer) { client->registerAccount("anna", "secret", "", "", "", answer); });
  ask([&](auto answer) { client->saveData(998, record, answer); });
  ask([&](auto answer) { client->loadData("998", answer); });
  EXPECT_EQ(loaded, record);
  EXPECT_TRUE(client->networkConnected());

  std::filesystem::create_directory(folder / "packs");
  std::ofstream(folder / "packs/help.zip") << "pack";
  auto fetch = [&](const std::string& path) {
    std::string got;
    platform::Request::start(
        scope, "http://127.0.0.1:" + std::to_string(web.port()) + path, [&](const platform::Answer& answer) {
          got = std::to_string(answer.status) + std::string(base::asText(answer.body));
        });
    while (got.empty()) web.turn(1), platform::Clock::step(1);
    return got;
  };
  EXPECT_EQ(fetch("/packs/help.zip"), "200pack");
  for (const std::string& path :
       {std::string(), std::string("none"), std::string("%2e%2e/service.db"), std::string(999, 'x')})
    EXPECT_EQ(fetch("/packs/" + path), "404") << path;
}

// Two hundred times over in bench/service.cpp.
TEST_F(Sandbox, AServiceThatIsKilledHasAllThatItConfirmed) {
  Kills kills(4, folder / "killed.db");
  EXPECT_GT(kills.confirmed, 0);
  EXPECT_EQ(kills.lost, 0);
}
