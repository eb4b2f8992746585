#include "rules/online/RoomConnection.h"

#include "service/Connection.h"
#include "service/Online.h"

using namespace online;
using base::Value;
using Way = service::Connection;

struct RoomConnectionTest : Online {
  struct Guest {
    base::Ref<Client> client;
    base::Ref<RoomConnection> seat;
    Way way = {};
    std::string heard = {};
  };
  Guest anna, bert;

  void SetUp() override {
    Online::SetUp();
    for (auto [guest, name] : {std::pair(&anna, "anna"), std::pair(&bert, "bert")}) {
      guest->client = signedUp(name);
      guest->client->transport = [this, guest](
                                     auto& request, const Fields& fields, const Client::TransportCallback& answered) {
        guest->way.ask(*service, request, fields, [=](const auto& body) {
          answered(guest->way.state == Way::Cut ? std::nullopt : body);  // an answer on the way is lost, too
        });
      };
      std::string room = ask(guest->client, kRoomCreate, {"", "versus", "true", "{}"}).reply["room"].text();
      auto joined = [=, this](auto& seat, auto& refusal) {
        EXPECT_EQ(refusal, "");
        guest->seat = seat;
        if (seat) listen(*guest);
      };
      RoomConnection::join(guest->client, room, Value::record(), {scope, joined});
      seconds(1);
    }
    for (const char* step : {"REQ_GET_ROOM_INFO", "NTF_CLIENT_BATTLE_SCENE_OK"}) {
      for (Guest* guest : {&anna, &bert}) guest->seat->send(step);
      seconds(1);
    }
    anna.heard.clear();
    bert.heard.clear();
  }
  void listen(Guest& guest) {
    guest.seat->received().add(
        {scope, [&](const std::string& type, const Value& values) { guest.heard += heardWord(type, values); }});
    guest.seat->lost().add({scope, [&] { guest.heard += "lost "; }});
  }
  static void seconds(int count) {
    for (int i = 0; i < count * 20; ++i) platform::Loop::runOnce(50);
  }
};

TEST_F(RoomConnectionTest, ABrokenLineCostsNoMessage) {
  std::string expected;
  int said = 0;
  for (auto state : {Way::Whole, Way::Cut, Way::Deaf, Way::Whole}) {
    anna.way.state = bert.way.state = state;
    for (int i = 0; i < 3; ++i) {
      anna.seat->send("NTF_MAGIC_USED", word(++said));
      expected += std::to_string(said) + " ";
      seconds(1);
    }
  }
  seconds(3);
  EXPECT_EQ(anna.heard, expected);
  EXPECT_EQ(bert.heard, expected);
}

TEST_F(RoomConnectionTest, WhoIsSilentForTenSecondsHasLostHisSeat) {
  seconds(2);  // the service still holds its answer
  anna.way.state = Way::Cut;
  seconds(9);
  EXPECT_EQ(anna.heard + bert.heard, "");
  seconds(7);
  EXPECT_EQ(anna.heard, "lost ");
  EXPECT_FALSE(anna.seat->connected());
  EXPECT_EQ(bert.heard, "NTF_USER_LEFT ");
  bert.seat->leave();
  bert.heard.clear();
  seconds(12);
  EXPECT_EQ(bert.heard, "");
}
