#include "base/Log.h"
#include "rules/online/RoomConnection.h"
#include "service/Online.h"

using namespace online;
using base::Value;

// A player in a room, with a log of the messages that the player receives. Like the game, this keeps a `kRoomReceive`
// request open all the time.
struct RoomPlayer {
  Online& test;
  base::Ref<Client> client;
  std::string seat = {}, log = {};
  std::int64_t lastMessage = 0;
  bool isReceiving = true;
  base::Scope scope = {};

  std::string openRoom(const char* data = "{}") {
    return test.ask(client, kRoomCreate, {"", "versus", "true", data}).reply["room"].text();
  }
  bool join(const std::string& room, const std::string& data = "{}") {
    seat = test.ask(client, kRoomJoin, {room, data}).reply["seat"].text();
    if (!seat.empty()) listen();
    return !seat.empty();
  }
  void leave() { test.ask(client, kRoomLeave, {seat}); }
  std::string roomDataForMe() const { return R"({"waitingFor":")" + std::to_string(client->accountID()) + "\"}"; }
  void listen() {
    auto callback = [this](int code, const Value& reply) {
      if (code < 0 || !isReceiving) return;
      for (const Value& message : reply["messages"].items()) {
        EXPECT_EQ(message.at(0).integer(), ++lastMessage);
        log += Online::describeMessage(message.at(1).text(), message.at(2));
      }
      listen();
    };
    client->ask(kRoomReceive, {seat, lastMessage}, {scope, callback});
  }
  int send(int first, const Value& messages) {
    return test.ask(client, kRoomSend, {seat, first, packed(*platform::writeJson(messages))}).code;
  }
  int sendMagic(int first, std::initializer_list<int> numbers) {
    Value messages = Value::list();
    for (int number : numbers) messages.push(Value::list({"NTF_MAGIC_USED", Online::magicMessage(number)}));
    return send(first, messages);
  }
};

struct RoomsTest : Online {
  RoomPlayer anna{*this, {}}, bert{*this, {}}, carl{*this, {}};
  void SetUp() override {
    Online::SetUp();
    anna.client = registerPlayer("anna");
    bert.client = registerPlayer("bert");
    carl.client = registerPlayer("carl");
  }
  // Seats both players in a room, and leads them to the start of their battle. Each has then sent two messages.
  void startBattle() { startBattle(anna, bert); }
  void startBattle(RoomPlayer& first, RoomPlayer& second) {
    EXPECT_TRUE(first.join(first.openRoom()));
    EXPECT_TRUE(second.join(second.openRoom()));
    int number = 0;
    for (const char* step : {"REQ_GET_ROOM_INFO", "NTF_CLIENT_BATTLE_SCENE_OK"}) {
      ++number;
      for (RoomPlayer* one : {&first, &second}) one->send(number, Value::list({Value::list({step, Value::list()})}));
    }
    runSeconds(1);
    EXPECT_EQ(second.log, "REQ_GET_ROOM_INFO NTF_ENTER_BATTLE_PREPARE NTF_CLIENT_BATTLE_SCENE_OK ");
    first.log.clear();
    second.log.clear();
  }
  // Fights a match in which `first` claims to have won. Returns whether the room has accepted that, which it only does
  // if `first` is the host.
  bool claimVictory(RoomPlayer& first, RoomPlayer& second) {
    constexpr const char* kLane = R"({"enemy":{"units":[{"index":1,"type":1,"hp":1,"x":99,"y":99}]}})";
    startBattle(first, second);
    auto sendReport = [](RoomPlayer& who, int count, const char* type, const char* content) {
      who.send(count, Value::list({Value::list({type, Value::list({content})})}));
    };
    for (int count : {3, 4}) {
      for (RoomPlayer* who : {&first, &second}) sendReport(*who, count, "NTF_BATTLE_PROCESS_INFOS", kLane);
      runSeconds(13);
    }
    sendReport(first, 5, "NTF_BATTLE_RESULT", R"({"isWinner":0})");
    runSeconds(1);
    bool won = second.log.ends_with("NTF_BATTLE_RESULT ");
    for (RoomPlayer* who : {&first, &second}) ask(who->client, kRoomLeave, {who->seat});
    return won;
  }
  // `stranger` joins `other` in a room and leaves before the battle. Returns false if the service refused to seat them
  // together.
  bool abandonMatch(const base::Ref<Client>& stranger, const base::Ref<Client>& other) {
    auto join = [this](const base::Ref<Client>& one, const std::string& room) {
      return ask(one, kRoomJoin, {room, "{}"}).reply["seat"].text();
    };
    std::string room = ask(other, kRoomCreate, {"", "versus", "true", "{}"}).reply["room"].text();
    std::string own = join(other, room), strangersSeat = join(stranger, room);
    EXPECT_FALSE(own.empty());
    ask(stranger, kRoomLeave, {strangersSeat});
    ask(other, kRoomLeave, {own});
    return !strangersSeat.empty();
  }
  void runSeconds(int count) {
    for (int i = 0; i < count * 10; ++i) platform::Loop::runOnce(100);
  }
};

TEST_F(RoomsTest, PlayersWhoSearchAtTheSameTimeMeet) {
  const char* own = R"({"level":3,"userID":"999","nickName":"Bert"})";
  std::string room = anna.openRoom(own);
  EXPECT_EQ(anna.openRoom(own), room);  // asks again, as after a lost answer
  EXPECT_EQ(bert.openRoom(own), room);
  EXPECT_NE(carl.openRoom(own), room);  // the room is reserved for Bert
  EXPECT_EQ(anna.openRoom(own), room);
  auto listed = [&](const char* criteria) {
    return ask(bert.client, kRoomList, {"versus", criteria, 100, 0}).reply["rooms"];
  };
  EXPECT_EQ(listed("{}").size(), 0u);  // empty rooms aren't listed
  EXPECT_TRUE(anna.join(room));
  Value data = listed(R"({"level":"3"})").at(0)["data"];
  EXPECT_EQ(data["level"], Value("3"));
  EXPECT_EQ(data["userID"].integer(), anna.client->accountID());
  EXPECT_EQ(data["nickName"].text(), "anna");
  EXPECT_EQ(listed(R"({"level":4})").size(), 0u);
  EXPECT_TRUE(bert.join(room));
  EXPECT_FALSE(carl.join(room));
  EXPECT_EQ(bert.openRoom(own), room);  // Bert still has a seat there, as after a lost reply
  EXPECT_NE(carl.openRoom(own), room);
  // The room that both have left isn't offered again, so Carl is sent to Bert's new room.
  for (RoomPlayer* one : {&anna, &bert}) one->leave();
  room = bert.openRoom(own);
  EXPECT_EQ(carl.openRoom(own), room);
  // Nobody joins it, so the service closes it.
  runSeconds(60);
  std::string report;
  for (const std::string& line : base::recentLog())
    if (line.starts_with("last minute")) report = line;
  EXPECT_NE(report.find(", 0 rooms;"), report.npos) << report;
}

TEST_F(RoomsTest, PlayerWaitingForSomebodyMeetsNobodyElse) {
  std::string forCarl = anna.openRoom(carl.roomDataForMe().c_str());
  EXPECT_NE(bert.openRoom(), forCarl);
  EXPECT_FALSE(bert.join(forCarl));
  EXPECT_EQ(carl.openRoom(anna.roomDataForMe().c_str()), forCarl);
  EXPECT_TRUE(carl.join(forCarl, anna.roomDataForMe()));
  EXPECT_FALSE(bert.join(forCarl));
  EXPECT_TRUE(anna.join(forCarl));
  anna.leave();
  EXPECT_FALSE(bert.join(forCarl));
  EXPECT_EQ(anna.openRoom(carl.roomDataForMe().c_str()), forCarl);
  EXPECT_TRUE(anna.join(forCarl));
}

// Somebody could open a room for a certain player, and leave. That must not keep this player from meeting others.
TEST_F(RoomsTest, PlayerLeftAloneMeetsTheNext) {
  for (bool leavesBeforeJoin : {false, true}) {
    SCOPED_TRACE(leavesBeforeJoin);
    RoomPlayer owner{*this, anna.client}, player{*this, bert.client}, next{*this, carl.client};
    std::string room = owner.openRoom(player.roomDataForMe().c_str());
    EXPECT_TRUE(owner.join(room));
    EXPECT_EQ(player.openRoom(), room);
    if (leavesBeforeJoin) owner.leave();
    EXPECT_TRUE(player.join(room));
    if (!leavesBeforeJoin) owner.leave();
    EXPECT_EQ(next.openRoom(), room);
    EXPECT_TRUE(next.join(room));
    for (RoomPlayer* one : {&player, &next}) one->send(1, Value::list({Value::list({"REQ_GET_ROOM_INFO", Value()})}));
    runSeconds(1);
    for (RoomPlayer* one : {&player, &next}) {
      EXPECT_TRUE(one->log.ends_with("NTF_ENTER_BATTLE_PREPARE ")) << one->log;
      one->leave();
    }
  }
}

// If the reply to `join` was lost, the player has a seat without knowing it. That must not keep two players apart.
TEST_F(RoomsTest, ForgottenSeatKeepsNobodyApart) {
  auto listed = [&](RoomPlayer& player) {
    std::string rooms;
    for (const Value& room : ask(player.client, kRoomList, {"versus", "{}", 100, 0}).reply["rooms"].items())
      rooms += room["id"].text() + " ";
    return rooms;
  };
  auto forget = [&](RoomPlayer& player, const std::string& room) { ask(player.client, kRoomJoin, {room, "{}"}); };
  std::string forgotten = bert.openRoom();
  forget(bert, forgotten);
  std::string forBert = anna.openRoom(bert.roomDataForMe().c_str());
  EXPECT_TRUE(anna.join(forBert, bert.roomDataForMe()));
  EXPECT_EQ(listed(bert), forBert + " ");  // without the forgotten room, where nobody else is
  EXPECT_EQ(bert.openRoom(), forgotten);
  // Once Carl is waiting in the forgotten room, Bert gets that room instead of Anna's.
  EXPECT_TRUE(carl.join(forgotten));
  EXPECT_EQ(listed(bert), "");
  EXPECT_EQ(bert.openRoom(), forgotten);
  // When Bert asks for Anna, the forgotten seat becomes free, so that Carl doesn't wait in vain.
  EXPECT_EQ(bert.openRoom(anna.roomDataForMe().c_str()), forBert);
  runSeconds(1);
  EXPECT_EQ(carl.log, "NTF_USER_LEFT ");
}

// Anna leaves a room while she is offline, and then searches at the same time as Bert, who finds her old seat.
TEST_F(RoomsTest, SeatLeftWhileOfflineKeepsNobodyApart) {
  const std::string room = anna.openRoom();
  EXPECT_TRUE(anna.join(room));
  EXPECT_EQ(anna.sendMagic(1, {1}), 1);
  anna.isReceiving = false;
  runSeconds(3);
  EXPECT_TRUE(bert.join(room));
  EXPECT_EQ(anna.openRoom(), room);
  EXPECT_TRUE(anna.join(room));
}

TEST_F(RoomsTest, PlayerInTheRoomOfAnAbsentOwnerMeetsTheNext) {
  std::string room = anna.openRoom();
  EXPECT_TRUE(bert.join(bert.openRoom()));
  EXPECT_EQ(carl.openRoom(), room);
}

// Somebody could open many rooms without joining them. Other players must not be sent to such a room if a new room of
// their own would be easier to find.
TEST_F(RoomsTest, EmptyRoomIsOfferedOnlyIfItIsEasyToFind) {
  std::string forBert = R"({"state":0,"level":3,"waitingFor":")" + std::to_string(bert.client->accountID()) + "\"}";
  for (const std::string& data : {std::string("{}"), std::string(R"({"state":1,"level":3})"), forBert}) {
    std::string room = anna.openRoom(data.c_str());
    EXPECT_NE(bert.openRoom(R"({"state":0,"level":3})"), room) << data;
    runSeconds(13);  // empty rooms are closed after 12 s
  }
}

// An account may leave three matches before the battle, and all accounts of an address together ten. Then they have to
// wait. Besides, no player is sent to the same address again after two such matches.
TEST_F(RoomsTest, PlayersWhoAbandonMatchesHaveToWait) {
  std::vector<base::Ref<Client>> players, strangers;
  for (int i = 0; i < 12; ++i) players.push_back(registerPlayer("player" + std::to_string(i)));
  for (int seated : {3, 3, 3, 1}) {
    auto stranger =
        strangers.emplace_back(registerPlayer("stranger" + std::to_string(strangers.size()), "", "10.0.0.1"));
    EXPECT_EQ(std::ranges::count_if(players, [&](auto& one) { return abandonMatch(stranger, one); }), seated);
  }
  auto minutes = [this](int count) {
    platform::Clock::step(count * 60 * 1000);
    runSeconds(1);
  };
  minutes(9);
  EXPECT_FALSE(abandonMatch(strangers[3], players[3]));
  EXPECT_TRUE(abandonMatch(strangers[3], players[10]));
  minutes(1);
  EXPECT_TRUE(abandonMatch(strangers[3], players[3]));
}

// A whole school may share one address. Somebody there with many accounts must not keep the others from playing for
// long.
TEST_F(RoomsTest, AddressIsOnlyBlockedForAShortTime) {
  constexpr std::size_t kMatches = 14;
  std::vector<base::Ref<Client>> players, strangers;
  for (std::size_t i = 0; i < kMatches; ++i) {
    players.push_back(registerPlayer("player" + std::to_string(i)));
    strangers.push_back(registerPlayer("stranger" + std::to_string(i), "", "10.0.0.1"));
  }
  std::vector<std::string> seats;
  for (std::size_t i = 0; i < kMatches; ++i)
    for (auto& one : {players[i], strangers[i]}) {
      std::string room = ask(one, kRoomCreate, {"", "versus", "true", "{}"}).reply["room"].text();
      seats.push_back(ask(one, kRoomJoin, {room, "{}"}).reply["seat"].text());
    }
  for (std::size_t i = 0; i < kMatches; ++i) ask(strangers[i], kRoomLeave, {seats[2 * i + 1]});
  auto neighbor = registerPlayer("neighbour", "", "10.0.0.1");
  auto canPlay = [&] { return ask(neighbor, kRoomCreate, {"", "versus", "true", "{}"}).code > 0; };
  EXPECT_FALSE(canPlay());
  platform::Clock::step(60 * 1000);
  EXPECT_TRUE(canPlay());
}

// A player with two accounts must not be able to keep everybody else at the same address from playing. After one of
// these neighbors has left a match, the others must still be able to play with the same opponent.
TEST_F(RoomsTest, MatchesAbandonedWithinAnAddressDontBlockIt) {
  auto neighbor = [this, count = 0]() mutable {
    return registerPlayer("one" + std::to_string(++count), "", "10.0.0.1");
  };
  auto waitingPlayer = neighbor();
  for (int i = 0; i < 10; ++i) EXPECT_TRUE(abandonMatch(neighbor(), waitingPlayer));
  EXPECT_TRUE(abandonMatch(neighbor(), anna.client));
}

// Thousands may share an address, and some of them always leave matches early. That must not block the others.
TEST_F(RoomsTest, FinishedMatchMakesUpForAnAbandonedOne) {
  auto abandonMatches = [this, count = 0](int times) mutable {
    int seated = 0;
    for (int end = count + times; count < end; ++count) {
      std::string number = std::to_string(count);
      seated += abandonMatch(registerPlayer("one" + number, "", "10.0.0.1"), registerPlayer("other" + number));
    }
    return seated;
  };
  EXPECT_EQ(abandonMatches(9), 9);
  RoomPlayer neighbor{*this, registerPlayer("neighbour", "", "10.0.0.1")};
  EXPECT_TRUE(claimVictory(neighbor, anna));
  EXPECT_EQ(abandonMatches(3), 2);
}

// The host's device reports the result. So a cheater could wait in a room to become the host, make up a soldier and
// claim to have won, each time with a new account. To prevent this, the player whose account and address hosted less
// often becomes the host. Matches within an address don't count, such as those of `brother` and `player`.
TEST_F(RoomsTest, IdleHostCanClaimVictoryOnlyOnce) {
  int lost = 0;
  for (int i = 0; i < 6; ++i) {
    std::string number = std::to_string(i);
    RoomPlayer idler{*this, registerPlayer("idler" + number, "", "10.0.0.1")},
        player{*this, registerPlayer("player" + number, "", "10.0.1." + number)},
        brother{*this, registerPlayer("brother" + number, "", "10.0.1." + number)};
    startBattle(brother, player);
    for (RoomPlayer* who : {&brother, &player}) ask(who->client, kRoomLeave, {who->seat});
    player.lastMessage = 0;
    player.log.clear();
    player.scope.restart();
    lost += claimVictory(idler, player);
  }
  EXPECT_EQ(lost, 1);
}

TEST_F(RoomsTest, MessagesArriveOnceAndInOrder) {
  startBattle();
  anna.sendMagic(3, {1, 2});
  anna.sendMagic(4, {2, 3});  // sends message 4 again, as after a lost answer
  EXPECT_LT(anna.sendMagic(9, {9}), 0);
  runSeconds(1);
  EXPECT_EQ(bert.log, "1 2 3 ");
  // Bert's connection is interrupted for five seconds.
  bert.isReceiving = false;
  anna.sendMagic(6, {4});
  runSeconds(5);
  anna.sendMagic(7, {5});
  bert.isReceiving = true;
  bert.listen();
  runSeconds(1);
  EXPECT_EQ(bert.log, "1 2 3 4 5 ");
  EXPECT_EQ(anna.log, bert.log);
  // A new request ends the one before, whose connection would otherwise stay open for ever.
  bert.isReceiving = false;
  int answered = 0;
  for (int i = 0; i < 3; ++i) bert.client->ask(kRoomReceive, {bert.seat, 99}, {scope, [&](auto...) { ++answered; }});
  runSeconds(1);
  EXPECT_EQ(answered, 2);
}

// After a lost connection, the player may come back before the service has taken the old seat away.
TEST_F(RoomsTest, ReturningPlayerGetsAnswersAgain) {
  std::string room = anna.openRoom();
  for (int times : {1, 2}) {
    SCOPED_TRACE(times);
    anna.lastMessage = 0;
    anna.log.clear();
    anna.scope.restart();
    EXPECT_TRUE(anna.join(anna.openRoom()));
    anna.send(1, Value::list({Value::list({"REQ_GET_ROOM_INFO", Value::list()})}));
    runSeconds(1);
    EXPECT_EQ(anna.log, "REQ_GET_ROOM_INFO ");
  }
  EXPECT_EQ(anna.openRoom(), room);
}

TEST_F(RoomsTest, OfflinePlayerLosesTheSeat) {
  startBattle();
  int number = 2;
  auto fight = [&](int count) {  // the host reports its lane once a second, and the guest sends nothing
    anna.log.clear();
    for (int second = 0; second < count; ++second) {
      anna.send(++number, Value::list({Value::list({"NTF_BATTLE_PROCESS_INFOS", Value::list({"{}"})})}));
      runSeconds(1);
    }
    return anna.log.ends_with("NTF_USER_LEFT ");
  };
  EXPECT_FALSE(fight(20));
  bert.isReceiving = false;
  EXPECT_FALSE(fight(11));
  EXPECT_TRUE(fight(5));  // a seat is lost after 12 s
  EXPECT_LT(bert.sendMagic(3, {}), 0);
}

// On a slow connection, a player who has missed a reply may need a long time to confirm the next one. The request for
// it already shows that the player is back.
TEST_F(RoomsTest, PlayerWhoMissedAReplyHasTimeToConfirmTheNext) {
  startBattle();
  bert.isReceiving = false;
  anna.sendMagic(3, {1});
  runSeconds(8);
  ask(bert.client, kRoomReceive, {bert.seat, bert.lastMessage});
  runSeconds(8);
  bert.isReceiving = true;
  bert.listen();
  runSeconds(1);
  EXPECT_EQ(bert.log, "1 ");
  EXPECT_EQ(anna.log, "1 ");
}

// The guest has to wait for the host's game to report how the match ends. That game may be paused, for example in a
// minimized window.
TEST_F(RoomsTest, HostWithAPausedLaneLosesTheSeat) {
  startBattle();
  runSeconds(19);
  EXPECT_EQ(bert.log, "");
  runSeconds(2);
  EXPECT_EQ(bert.log, "NTF_USER_LEFT ");
}

// The game asks for the room's data as soon as it has a seat. A player who doesn't would only take the place of
// somebody who wants to play.
TEST_F(RoomsTest, PlayerWhoNeverAsksForTheRoomLosesTheSeat) {
  EXPECT_TRUE(anna.join(anna.openRoom()));
  runSeconds(4);
  EXPECT_EQ(anna.sendMagic(1, {1}), 1);
  runSeconds(2);
  EXPECT_LT(anna.sendMagic(2, {}), 0);
}

// The service keeps each message until the player confirms it, so this player's messages would use more and more
// memory.
TEST_F(RoomsTest, PlayerWhoConfirmsNoMessagesLosesTheSeat) {
  startBattle();
  bert.isReceiving = false;
  for (int second = 0; second < 14; ++second) {
    bert.sendMagic(3 + second, {1});
    ask(bert.client, kRoomReceive, {bert.seat, 0});
    runSeconds(1);
  }
  EXPECT_TRUE(anna.log.ends_with("NTF_USER_LEFT ")) << anna.log;
}

TEST_F(RoomsTest, FloodIsRefusedUntilItsAnswersAreReceived) {
  EXPECT_TRUE(anna.join(anna.openRoom()));
  runSeconds(1);
  anna.scope.restart();  // stops receiving
  constexpr int kRequests = 300;
  Value flood = Value::list();
  for (int i = 0; i < kRequests; ++i) flood.push(Value::list({"REQ_GET_ROOM_INFO", Value::list()}));
  EXPECT_LT(anna.send(1, flood), 0);
  anna.listen();
  runSeconds(1);
  EXPECT_EQ(anna.send(1, flood), 1);
  runSeconds(1);
  EXPECT_EQ(anna.lastMessage, kRequests);
}

// An opponent who couldn't send anything would seem to be offline, and would be blamed for the unfinished match.
TEST_F(RoomsTest, FloodDoesntBlockTheOpponent) {
  startBattle();
  bert.scope.restart();  // stops receiving
  Value flood = Value::list();
  for (int i = 0; i < 205; ++i) flood.push(Value::list({"REQ_GET_ROOM_INFO", Value::list()}));
  bert.send(3, flood);
  EXPECT_EQ(anna.sendMagic(3, {1}), 1);
}

TEST_F(RoomsTest, SeatBelongsToOneAccount) {
  startBattle();
  carl.seat = anna.seat;
  EXPECT_LT(carl.sendMagic(3, {1}), 0);
  ask(carl.client, kRoomLeave, {anna.seat});
  EXPECT_EQ(anna.sendMagic(3, {1}), 1);
  // A login on another device ends the session, and with it the seat.
  auto tablet = player();
  ask(tablet, kLogin, {"anna", "secret", 2});
  runSeconds(1);
  EXPECT_EQ(bert.log, "1 NTF_USER_LEFT ");
}
