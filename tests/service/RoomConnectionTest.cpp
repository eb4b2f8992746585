/*
 * Plays two clients against one service, each over its own connection, to check that messages and
 * seats survive short failures and how a longer one ends. The fixture seats both players in one
 * room, leads them to the start of a battle and then empties their logs. Two tests then change the
 * state of a connection, let the loop run and compare the logs, while the one about message order
 * replaces Anna's transport instead.
 */
#include "rules/online/RoomConnection.h"

#include "service/Connection.h"
#include "service/Online.h"

using namespace online;
using base::Value;
using Connection = service::Connection;

struct RoomConnectionTest : Online {
  struct RoomPlayer {
    base::Ref<Client> client;
    base::Ref<RoomConnection> seat;
    Connection connection = {};
    std::string log = {};
  };
  RoomPlayer anna, bert;

  void SetUp() override {
    Online::SetUp();
    for (auto [player, name] : {std::pair(&anna, "anna"), std::pair(&bert, "bert")}) {
      player->client = registerPlayer(name);
      player->client->transport = [this, player](
                                      auto& request, const Fields& fields, const Client::TransportCallback& callback) {
        player->connection.ask(*service, request, fields, [=](const auto& body) {
          // If the connection is cut, answers that are on their way are lost as well.
          callback(player->connection.state == Connection::Cut ? std::nullopt : body);
        });
      };
      std::string room = ask(player->client, kRoomCreate, {"", "versus", "true", "{}"}).reply["room"].text();
      auto joined = [=, this](auto& seat, auto& refusal) {
        EXPECT_EQ(refusal, "");
        player->seat = seat;
        if (seat) listen(*player);
      };
      RoomConnection::join(player->client, room, Value::record(), {scope, joined});
      // The join has to finish before the next player asks for a room. Anna is then already
      // waiting in hers, so the service offers Bert that room.
      runSeconds(1);
    }
    for (const char* step : {"REQ_GET_ROOM_INFO", "NTF_CLIENT_BATTLE_SCENE_OK"}) {
      for (RoomPlayer* player : {&anna, &bert}) player->seat->send(step);
      runSeconds(1);
    }
    anna.log.clear();
    bert.log.clear();
  }
  // The callbacks keep a reference to `player`, so it must exist for as long as they can be
  // called.
  void listen(RoomPlayer& player) {
    player.seat->received().add(
        {scope, [&](const std::string& type, const Value& values) { player.log += describeMessage(type, values); }});
    player.seat->lost().add({scope, [&] { player.log += "lost "; }});
  }
  static void runSeconds(int count) {
    for (int i = 0; i < count * 20; ++i) platform::Loop::runOnce(50);
  }
};

// Only the first request can use the connection that is already open. On a slow network, opening another one takes too
// long for the first message.
TEST_F(RoomConnectionTest, FirstMessageGoesBeforeTheWaitingRequest) {
  std::string paths;
  // Only the join gets an answer. The other requests stay open, so `paths` shows the order in
  // which they start.
  anna.client->transport = [&](const Request& request, const auto&, const auto& callback) {
    paths += std::string(request.path) + " ";
    if (request.path == kRoomJoin.path) callback(xxteaEncode(R"({"result":"SUCCESS","seat":"seat"})"));
  };
  RoomConnection::join(anna.client, "room", {}, {scope, [&](auto& seat, auto&) {
                                                   anna.seat = seat;
                                                   seat->send("REQ_GET_ROOM_INFO");
                                                 }});
  platform::Loop::runOnce(0);
  EXPECT_EQ(paths, "/room/join/ /room/send/ /room/receive/ ");
}

TEST_F(RoomConnectionTest, BrokenConnectionLosesNoMessage) {
  std::string expected;
  int sent = 0;
  // Each state lasts for three messages and three seconds, so both logs must end up as 1 to 12.
  // The six bad seconds in the middle are too short to cost a seat. A repeated or swapped message
  // would fail the comparison too.
  for (auto state : {Connection::Whole, Connection::Cut, Connection::RepliesLost, Connection::Whole}) {
    anna.connection.state = bert.connection.state = state;
    for (int i = 0; i < 3; ++i) {
      anna.seat->send("NTF_MAGIC_USED", magicMessage(++sent));
      expected += std::to_string(sent) + " ";
      runSeconds(1);
    }
  }
  runSeconds(3);
  EXPECT_EQ(anna.log, expected);
  EXPECT_EQ(bert.log, expected);
}

TEST_F(RoomConnectionTest, SeatIsLostAfterTwelveSecondsOffline) {
  runSeconds(2);  // now a request waits at the service for new messages
  anna.connection.state = Connection::Cut;
  // 11 seconds are just under the limit of 12, and the next 5 pass it.
  runSeconds(11);
  EXPECT_EQ(anna.log + bert.log, "");
  runSeconds(5);
  EXPECT_EQ(anna.log, "lost ");
  EXPECT_EQ(bert.log, "NTF_USER_LEFT ");
  bert.seat->leave();
  bert.log.clear();
  // The listeners are still registered, so a seat given up on purpose would show here if it were
  // reported as lost.
  runSeconds(12);
  EXPECT_EQ(bert.log, "");
}
