#include "game/versus/RoomSearch.h"

#include "service/Online.h"

using base::Value;
using multiplayer::Client;
using versus::RoomSearch;

struct Search : Online {
  struct Player {
    base::Ref<online::Client> service;
    base::Ref<Client> rooms;
    std::string id;
  };
  Player player(const std::string& name) {
    auto service = signedUp(name);
    return {service, base::make<Client>(service), std::to_string(service->accountID())};
  }
  base::Ref<RoomSearch> search(
      const Player& player, int level, std::function<void()> found = [] {}) {
    Value join = Value::record({{"userID", player.id}, {"pvpScoreLevel", level}});
    Value room = Value::record({{"state", 0}, {"level", level}});
    Value reserved = Value::record({{"waitingFor", player.id}});
    return base::make<RoomSearch>(
        player.rooms, "versus", join, std::vector<RoomSearch::Goal>{{reserved}, {Value::record(), room}},
        std::move(found));
  }
  static void turns(int count) {
    for (int i = 0; i < count; ++i) platform::Loop::turn(50);
  }
  int rooms(const Player& player) {
    int count = -1;
    player.rooms->listRooms(scope, "versus", Value::record(), 0, 100, [&](auto* all) { count = int(all->size()); });
    turns(5);
    return count;
  }
};

// However far it has come, and whatever is on its way.
TEST_F(Search, StoppedAtAnyStepItLeavesNobodyBehind) {
  Player anna = player("anna"), bert = player("bert");
  for (int step = 0; step < 14; ++step) {
    SCOPED_TRACE(step);
    auto attempt = search(anna, 1);
    turns(step);
    attempt->stop();
    turns(3);
    EXPECT_FALSE(anna.rooms->isConnected());
    auto other = search(bert, 1);
    turns(20);
    EXPECT_EQ(rooms(anna), 1) << "bert's own";
    other->stop();
    turns(240);
    EXPECT_EQ(rooms(anna), 0);
  }
}
