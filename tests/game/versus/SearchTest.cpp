#include "game/versus/RoomSearch.h"

#include "platform/data/Json.h"
#include "service/Online.h"

using base::Value;
using versus::Client;
using versus::RoomSearch;

struct RoomSearchTest : Online {
  struct Player {
    base::Ref<online::Client> service;
    base::Ref<Client> rooms;
    std::string id;
  };
  Player player(const std::string& name) {
    auto service = registerPlayer(name);
    return {service, base::make<Client>(service), std::to_string(service->accountID())};
  }
  base::Ref<RoomSearch> search(const Player& player, int level, std::function<void()> found = [] {}) {
    Value join = Value::record({{"userID", player.id}, {"pvpScoreLevel", level}});
    Value room = Value::record({{"state", 0}, {"level", level}});
    Value reserved = Value::record({{"waitingFor", player.id}});
    return base::make<RoomSearch>(
        player.rooms, "versus", join, std::vector<RoomSearch::Goal>{{reserved}, {Value::record(), room}},
        std::move(found));
  }
  static void runLoop(int count) {
    for (int i = 0; i < count; ++i) platform::Loop::runOnce(50);
  }
  int countRooms(const Player& player) {
    int count = -1;
    player.rooms->listRooms(scope, "versus", Value::record(), 0, 100, [&](auto* all) { count = int(all->size()); });
    runLoop(5);
    return count;
  }
};

// Stops the search after 0 to 13 passes of the main loop, also while a request is under way.
TEST_F(RoomSearchTest, LeavesNoRoomIfStoppedAtAnyStep) {
  Player anna = player("anna"), bert = player("bert");
  for (int step = 0; step < 14; ++step) {
    SCOPED_TRACE(step);
    auto attempt = search(anna, 1);
    runLoop(step);
    attempt->stop();
    runLoop(3);
    EXPECT_FALSE(anna.rooms->isConnected());
    auto other = search(bert, 1);
    runLoop(20);
    EXPECT_EQ(countRooms(anna), 1) << "only bert's room is left";
    other->stop();
    runLoop(240);
    EXPECT_EQ(countRooms(anna), 0);
  }
}

// Two players search for each other by id. A third player who searches for anybody meets neither of them.
TEST_F(RoomSearchTest, FindsPlayersWhoSearchForEachOther) {
  Player anna = player("anna"), bert = player("bert"), carl = player("carl");
  auto searchFor = [](const Player& player, const Player& opponent) {
    Value own = Value::record({{"level", 1}, {"waitingFor", opponent.id}});
    Value opponentsRoom = Value::record({{"userID", opponent.id}, {"waitingFor", player.id}});
    return base::make<RoomSearch>(
        player.rooms, "versus", Value::record({{"userID", player.id}}),
        std::vector<RoomSearch::Goal>{{opponentsRoom, own}}, [] {});
  };
  auto first = searchFor(anna, bert);
  runLoop(10);
  auto third = search(carl, 1);
  runLoop(10);
  auto second = searchFor(bert, anna);
  runLoop(10);
  EXPECT_EQ(anna.rooms->roomID(), bert.rooms->roomID());
  EXPECT_NE(anna.rooms->roomID(), carl.rooms->roomID());
}

// Bert has joined Anna's room, but the answer was lost. His next search must lead there again. Otherwise, Anna would
// wait for him in vain.
TEST_F(RoomSearchTest, ReturnsToItsOpponentAfterALostAnswer) {
  Player anna = player("anna"), bert = player("bert"), carl = player("carl");
  auto first = search(anna, 1);
  runLoop(10);
  ask(bert.service, online::kRoomJoin, {anna.rooms->roomID(), "{}"});  // Bert's game doesn't receive the answer
  auto third = search(carl, 1);
  runLoop(10);
  auto second = search(bert, 1);
  runLoop(10);
  EXPECT_EQ(bert.rooms->roomID(), anna.rooms->roomID());
  EXPECT_NE(bert.rooms->roomID(), carl.rooms->roomID());
}

// Either Anna can't join a room, or she never receives its info. If the game restarts the search in the meantime, there
// is still only one.
TEST_F(RoomSearchTest, TriesAgainAfterAFailure) {
  Player anna = player("anna");
  std::string_view failing;
  anna.service->transport = [&, send = anna.service->transport](auto& request, auto& fields, const auto& callback) {
    if (request.path != failing) return send(request, fields, callback);
    if (failing == online::kRoomJoin.path) callback({});
  };
  for (auto [path, isRestarted] :
       {std::pair{online::kRoomJoin.path, false}, {online::kRoomReceive.path, false}, {online::kRoomJoin.path, true}}) {
    SCOPED_TRACE(path);
    failing = path;
    int found = 0;
    auto attempt = search(anna, 1, [&] { ++found; });
    runLoop(10);
    failing = "";
    if (isRestarted) attempt->begin();
    runLoop(250);
    EXPECT_EQ(found, 1);
    attempt->stop();
  }
}

// The search prefers an opponent who waits for this player, then the closest level. It skips rooms that are reserved
// for somebody else.
TEST_F(RoomSearchTest, ChoosesTheBestRoom) {
  struct Case {
    const char *what, *rooms, *met;
  };
  for (const Case& c : {
           Case{"the closest level", R"({"id":"a","level":"3"},{"id":"b","level":"7"},{"id":"c","level":"20"})", "b"},
           Case{"no match that has begun", R"({"id":"a","level":"3"},{"id":"b","level":"7","state":"1"})", "a"},
           Case{"no full room", R"({"id":"a","level":"3"},{"id":"b","level":"7","online":2})", "a"},
           Case{"no reserved room", R"({"id":"a","level":"3"},{"id":"b","level":"7","waitingFor":"9"})", "a"},
           Case{"a room reserved for her", R"({"id":"a","level":"7"},{"id":"b","level":"1","waitingFor":"5"})", "b"},
           Case{"a new room", R"({"id":"a"})", "new"},
       }) {
    SCOPED_TRACE(c.what);
    std::string met;
    auto service = base::make<online::Client>([&](auto& request, const online::Fields& fields, const auto& callback) {
      if (request.path == online::kRoomJoin.path) met = online::field(fields, "room");
      if (request.path == online::kRoomCreate.path) met = "new";
      if (request.path != online::kRoomList.path) return;
      auto criteria = *platform::parseJson(online::field(fields, "criteria"));
      Value all = *platform::parseJson("[" + std::string(c.rooms) + "]"), rooms = Value::list();
      for (const Value& data : all.items())
        if (!criteria.size() || data["waitingFor"].text() == criteria["waitingFor"].text())
          rooms.push(Value::record({{"id", data["id"]}, {"data", data}, {"online", data["online"]}}));
      callback(online::xxteaEncode(*platform::writeJson(Value::record({{"result", "SUCCESS"}, {"rooms", rooms}}))));
    });
    auto attempt = search({service, base::make<Client>(service), "5"}, 8);
    runLoop(5);
    EXPECT_EQ(met, c.met);
    attempt->stop();
  }
}
