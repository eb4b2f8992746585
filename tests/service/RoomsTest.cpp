#include "rules/online/RoomConnection.h"
#include "service/Online.h"

using namespace online;
using base::Value;

// A player in a room, with a log of the messages that arrive there. Like the game, it always keeps a `kRoomReceive`
// request open.
struct Guest {
  Online& test;
  base::Ref<Client> client;
  std::string seat = {}, heard = {};
  std::int64_t after = 0;
  bool whole = true;
  base::Scope scope = {};

  std::string open(const char* data = "{}") {
    return test.ask(client, kRoomCreate, {"", "versus", "true", data}).reply["room"].text();
  }
  bool join(const std::string& room, const std::string& data = "{}") {
    seat = test.ask(client, kRoomJoin, {room, data}).reply["seat"].text();
    if (!seat.empty()) listen();
    return !seat.empty();
  }
  void leave() { test.ask(client, kRoomLeave, {seat}); }
  std::string wanted() const { return R"({"waitingFor":")" + std::to_string(client->accountID()) + "\"}"; }
  void listen() {
    auto answered = [this](int code, const Value& reply) {
      if (code < 0 || !whole) return;
      for (const Value& message : reply["messages"].items()) {
        EXPECT_EQ(message.at(0).integer(), ++after);
        heard += Online::heardWord(message.at(1).text(), message.at(2));
      }
      listen();
    };
    client->ask(kRoomReceive, {seat, after}, {scope, answered});
  }
  int send(int first, const Value& messages) {
    return test.ask(client, kRoomSend, {seat, first, packed(*platform::writeJson(messages))}).code;
  }
  int say(int first, std::initializer_list<int> words) {
    Value messages = Value::list();
    for (int word : words) messages.push(Value::list({"NTF_MAGIC_USED", Online::word(word)}));
    return send(first, messages);
  }
};

struct RoomsTest : Online {
  Guest anna{*this, {}}, bert{*this, {}}, carl{*this, {}};
  void SetUp() override {
    Online::SetUp();
    anna.client = signedUp("anna");
    bert.client = signedUp("bert");
    carl.client = signedUp("carl");
  }
  // Seats both players in a room, and leads them to the start of their battle. Each has then sent two messages.
  void meet() { meet(anna, bert); }
  void meet(Guest& first, Guest& second) {
    EXPECT_TRUE(first.join(first.open()));
    EXPECT_TRUE(second.join(second.open()));
    int number = 0;
    for (const char* step : {"REQ_GET_ROOM_INFO", "NTF_CLIENT_BATTLE_SCENE_OK"}) {
      ++number;
      for (Guest* guest : {&first, &second}) guest->send(number, Value::list({Value::list({step, Value::list()})}));
    }
    seconds(1);
    EXPECT_EQ(second.heard, "REQ_GET_ROOM_INFO NTF_ENTER_BATTLE_PREPARE NTF_CLIENT_BATTLE_SCENE_OK ");
    first.heard.clear();
    second.heard.clear();
  }
  // Fights a match in which `first` claims to have won. Returns whether the room has accepted that, as it only does
  // from the host.
  bool wins(Guest& first, Guest& second) {
    constexpr const char* kLane = R"({"enemy":{"units":[{"index":1,"type":1,"hp":1,"x":99,"y":99}]}})";
    meet(first, second);
    auto say = [](Guest& who, int count, const char* type, const char* content) {
      who.send(count, Value::list({Value::list({type, Value::list({content})})}));
    };
    for (int count : {3, 4}) {
      for (Guest* who : {&first, &second}) say(*who, count, "NTF_BATTLE_PROCESS_INFOS", kLane);
      seconds(13);
    }
    say(first, 5, "NTF_BATTLE_RESULT", R"({"isWinner":0})");
    seconds(1);
    bool won = second.heard.ends_with("NTF_BATTLE_RESULT ");
    for (Guest* who : {&first, &second}) ask(who->client, kRoomLeave, {who->seat});
    return won;
  }
  // `stranger` joins `other` in a room and leaves before the battle. Returns false if the service refused to seat them
  // together.
  bool spoil(const base::Ref<Client>& stranger, const base::Ref<Client>& other) {
    auto join = [this](const base::Ref<Client>& one, const std::string& room) {
      return ask(one, kRoomJoin, {room, "{}"}).reply["seat"].text();
    };
    std::string room = ask(other, kRoomCreate, {"", "versus", "true", "{}"}).reply["room"].text();
    std::string own = join(other, room), his = join(stranger, room);
    EXPECT_FALSE(own.empty());
    ask(stranger, kRoomLeave, {his});
    ask(other, kRoomLeave, {own});
    return !his.empty();
  }
  void seconds(int count) {
    for (int i = 0; i < count * 10; ++i) platform::Loop::runOnce(100);
  }
};

TEST_F(RoomsTest, TwoWhoSearchAtOnceMeet) {
  const char* own = R"({"level":3,"userID":"999"})";
  std::string room = anna.open(own);
  EXPECT_EQ(anna.open(own), room);  // asks again, as after a lost answer
  EXPECT_EQ(bert.open(own), room);
  EXPECT_NE(carl.open(own), room);  // the room is reserved for Bert
  EXPECT_EQ(anna.open(own), room);
  auto listed = [&](const char* criteria) {
    return ask(bert.client, kRoomList, {"versus", criteria, 100, 0}).reply["rooms"];
  };
  EXPECT_EQ(listed("{}").size(), 0u);  // empty rooms aren't listed
  EXPECT_TRUE(anna.join(room));
  Value data = listed(R"({"level":"3"})").at(0)["data"];
  EXPECT_EQ(data["level"], Value("3"));
  EXPECT_EQ(data["userID"].integer(), anna.client->accountID());
  EXPECT_EQ(listed(R"({"level":4})").size(), 0u);
  EXPECT_TRUE(bert.join(room));
  EXPECT_FALSE(carl.join(room));
  EXPECT_EQ(bert.open(own), room);  // he still has his seat, as after a lost answer
  EXPECT_NE(carl.open(own), room);
  // The room that both have left isn't offered again, so Carl is sent to Bert's new room.
  for (Guest* guest : {&anna, &bert}) guest->leave();
  room = bert.open(own);
  EXPECT_EQ(carl.open(own), room);
}

TEST_F(RoomsTest, WhoWaitsForSomebodyMeetsNobodyElse) {
  std::string forCarl = anna.open(carl.wanted().c_str());
  EXPECT_NE(bert.open(), forCarl);
  EXPECT_FALSE(bert.join(forCarl));
  EXPECT_EQ(carl.open(anna.wanted().c_str()), forCarl);
  EXPECT_TRUE(carl.join(forCarl, anna.wanted()));
  EXPECT_FALSE(bert.join(forCarl));
  EXPECT_TRUE(anna.join(forCarl));
  anna.leave();
  EXPECT_FALSE(bert.join(forCarl));
  EXPECT_EQ(anna.open(carl.wanted().c_str()), forCarl);
  EXPECT_TRUE(anna.join(forCarl));
}

// Otherwise somebody could keep a player from all others, with a room for that player alone.
TEST_F(RoomsTest, PlayerLeftAloneMeetsTheNext) {
  for (bool leavesBeforeJoin : {false, true}) {
    SCOPED_TRACE(leavesBeforeJoin);
    Guest owner{*this, anna.client}, player{*this, bert.client}, next{*this, carl.client};
    std::string room = owner.open(player.wanted().c_str());
    EXPECT_TRUE(owner.join(room));
    EXPECT_EQ(player.open(), room);
    if (leavesBeforeJoin) owner.leave();
    EXPECT_TRUE(player.join(room));
    if (!leavesBeforeJoin) owner.leave();
    EXPECT_EQ(next.open(), room);
    EXPECT_TRUE(next.join(room));
    for (Guest* guest : {&player, &next}) guest->send(1, Value::list({Value::list({"REQ_GET_ROOM_INFO", Value()})}));
    seconds(1);
    for (Guest* guest : {&player, &next}) {
      EXPECT_TRUE(guest->heard.ends_with("NTF_ENTER_BATTLE_PREPARE ")) << guest->heard;
      guest->leave();
    }
  }
}

TEST_F(RoomsTest, WhoComesToAnEmptyRoomMeetsTheNextAtOnce) {
  std::string room = anna.open();
  EXPECT_TRUE(bert.join(bert.open()));
  EXPECT_EQ(carl.open(), room);
}

// Somebody could open many rooms without joining them. Other players must not be sent to such a room if one of their
// own would be easier to find.
TEST_F(RoomsTest, NobodyIsSentToAnEmptyRoomThatOthersPassBy) {
  std::string forBert = R"({"state":0,"level":3,"waitingFor":")" + std::to_string(bert.client->accountID()) + "\"}";
  for (const std::string& data : {std::string("{}"), std::string(R"({"state":1,"level":3})"), forBert}) {
    std::string room = anna.open(data.c_str());
    EXPECT_NE(bert.open(R"({"state":0,"level":3})"), room) << data;
    seconds(11);  // empty rooms are closed after 10 s
  }
}

// An account may leave three matches before the battle, and all accounts of an address together ten. Then they have to
// wait. Besides, no player is sent to the same address again after two such matches.
TEST_F(RoomsTest, WhoSpoilsMatchesGetsNoMore) {
  std::vector<base::Ref<Client>> players, strangers;
  for (int i = 0; i < 12; ++i) players.push_back(signedUp("player" + std::to_string(i)));
  for (int seated : {3, 3, 3, 1}) {
    auto stranger = strangers.emplace_back(signedUp("stranger" + std::to_string(strangers.size()), "", "10.0.0.1"));
    EXPECT_EQ(std::ranges::count_if(players, [&](auto& one) { return spoil(stranger, one); }), seated);
  }
  auto minutes = [this](int count) {
    platform::Clock::step(count * 60 * 1000);
    seconds(1);
  };
  minutes(9);
  EXPECT_FALSE(spoil(strangers[3], players[3]));
  EXPECT_TRUE(spoil(strangers[3], players[10]));
  minutes(1);
  EXPECT_TRUE(spoil(strangers[3], players[3]));
}

// Otherwise somebody with many accounts could keep a whole school, which shares one address, from playing for long.
TEST_F(RoomsTest, HoweverManyAreSpoiltAtOnceTheAddressIsSoonForgiven) {
  constexpr std::size_t kMatches = 14;
  std::vector<base::Ref<Client>> players, strangers;
  for (std::size_t i = 0; i < kMatches; ++i) {
    players.push_back(signedUp("player" + std::to_string(i)));
    strangers.push_back(signedUp("stranger" + std::to_string(i), "", "10.0.0.1"));
  }
  std::vector<std::string> seats;
  for (std::size_t i = 0; i < kMatches; ++i)
    for (auto& one : {players[i], strangers[i]}) {
      std::string room = ask(one, kRoomCreate, {"", "versus", "true", "{}"}).reply["room"].text();
      seats.push_back(ask(one, kRoomJoin, {room, "{}"}).reply["seat"].text());
    }
  for (std::size_t i = 0; i < kMatches; ++i) ask(strangers[i], kRoomLeave, {seats[2 * i + 1]});
  auto neighbour = signedUp("neighbour", "", "10.0.0.1");
  auto mayPlay = [&] { return ask(neighbour, kRoomCreate, {"", "versus", "true", "{}"}).code > 0; };
  EXPECT_FALSE(mayPlay());
  platform::Clock::step(60 * 1000);
  EXPECT_TRUE(mayPlay());
}

// Otherwise somebody with two accounts could keep all others at the same address from playing. And a player who was
// left by one neighbor must still meet the others.
TEST_F(RoomsTest, WhatIsSpoiltWithinOneAddressIsNoneOfTheOthersBusiness) {
  auto neighbour = [this, count = 0]() mutable { return signedUp("one" + std::to_string(++count), "", "10.0.0.1"); };
  auto patient = neighbour();
  for (int i = 0; i < 10; ++i) EXPECT_TRUE(spoil(neighbour(), patient));
  EXPECT_TRUE(spoil(neighbour(), anna.client));
}

// Thousands may share an address, and some of them always leave matches early. That must not block the others.
TEST_F(RoomsTest, AMatchThatIsFoughtMakesUpForASpoiltOneOfItsAddress) {
  auto spoilt = [this, count = 0](int times) mutable {
    int seated = 0;
    for (int end = count + times; count < end; ++count) {
      std::string number = std::to_string(count);
      seated += spoil(signedUp("one" + number, "", "10.0.0.1"), signedUp("other" + number));
    }
    return seated;
  };
  EXPECT_EQ(spoilt(9), 9);
  Guest neighbour{*this, signedUp("neighbour", "", "10.0.0.1")};
  EXPECT_TRUE(wins(neighbour, anna));
  EXPECT_EQ(spoilt(3), 2);
}

// The host's device reports the result. So a cheater could wait in a room to become the host, make up a soldier and
// claim to have won, each time with a new account. To prevent this, the player whose account and address hosted less
// often becomes the host. Matches within an address don't count, such as those of `brother` and `player`.
TEST_F(RoomsTest, WhoNeverFightsHardlyEverWins) {
  int lost = 0;
  for (int i = 0; i < 6; ++i) {
    std::string number = std::to_string(i);
    Guest idler{*this, signedUp("idler" + number, "", "10.0.0.1")},
        player{*this, signedUp("player" + number, "", "10.0.1." + number)},
        brother{*this, signedUp("brother" + number, "", "10.0.1." + number)};
    meet(brother, player);
    for (Guest* who : {&brother, &player}) ask(who->client, kRoomLeave, {who->seat});
    player.after = 0;
    player.heard.clear();
    player.scope.restart();
    lost += wins(idler, player);
  }
  EXPECT_EQ(lost, 1);
}

TEST_F(RoomsTest, EverythingArrivesOnceAndInOrder) {
  meet();
  anna.say(3, {1, 2});
  anna.say(4, {2, 3});  // sends message 4 again, as after a lost answer
  EXPECT_LT(anna.say(9, {9}), 0);
  seconds(1);
  EXPECT_EQ(bert.heard, "1 2 3 ");
  // Bert's connection is interrupted for five seconds.
  bert.whole = false;
  anna.say(6, {4});
  seconds(5);
  anna.say(7, {5});
  bert.whole = true;
  bert.listen();
  seconds(1);
  EXPECT_EQ(bert.heard, "1 2 3 4 5 ");
  EXPECT_EQ(anna.heard, bert.heard);
}

// After a lost connection, the player may come back before the service has taken the old seat away.
TEST_F(RoomsTest, WhoComesBackToHisRoomIsHeard) {
  std::string room = anna.open();
  for (int times : {1, 2}) {
    SCOPED_TRACE(times);
    anna.after = 0;
    anna.heard.clear();
    anna.scope.restart();
    EXPECT_TRUE(anna.join(anna.open()));
    anna.send(1, Value::list({Value::list({"REQ_GET_ROOM_INFO", Value::list()})}));
    seconds(1);
    EXPECT_EQ(anna.heard, "REQ_GET_ROOM_INFO ");
  }
  EXPECT_EQ(anna.open(), room);
}

TEST_F(RoomsTest, WhoIsSilentIsGone) {
  meet();
  int number = 2;
  auto fight = [&](int count) {  // the host reports its lane once a second, and the guest sends nothing
    anna.heard.clear();
    for (int second = 0; second < count; ++second) {
      anna.send(++number, Value::list({Value::list({"NTF_BATTLE_PROCESS_INFOS", Value::list({"{}"})})}));
      seconds(1);
    }
    return anna.heard.ends_with("NTF_USER_LEFT ");
  };
  EXPECT_FALSE(fight(20));
  bert.whole = false;
  EXPECT_FALSE(fight(9));
  EXPECT_TRUE(fight(7));  // a seat is lost after 10 s
  EXPECT_LT(bert.say(3, {}), 0);
}

// A match can only end through the host's lane. The host's game may be paused, for example in a minimized window.
TEST_F(RoomsTest, AHostWhoseLaneStandsStillIsGone) {
  meet();
  seconds(19);
  EXPECT_EQ(bert.heard, "");
  seconds(2);
  EXPECT_EQ(bert.heard, "NTF_USER_LEFT ");
}

// The game asks for the room's data as soon as it has a seat. A player who doesn't would only take the place of
// somebody who wants to play.
TEST_F(RoomsTest, WhoListensButNeverAsksIsGone) {
  EXPECT_TRUE(anna.join(anna.open()));
  seconds(4);
  EXPECT_EQ(anna.say(1, {1}), 1);
  seconds(2);
  EXPECT_LT(anna.say(2, {}), 0);
}

// Otherwise the service would have to keep more and more messages for this player.
TEST_F(RoomsTest, WhoTakesNothingIsGoneWhateverHeSays) {
  meet();
  bert.whole = false;
  for (int second = 0; second < 12; ++second) {
    bert.say(3 + second, {1});
    ask(bert.client, kRoomReceive, {bert.seat, 0});
    seconds(1);
  }
  EXPECT_TRUE(anna.heard.ends_with("NTF_USER_LEFT ")) << anna.heard;
}

TEST_F(RoomsTest, AFloodWaitsUntilItsAnswersAreTaken) {
  EXPECT_TRUE(anna.join(anna.open()));
  seconds(1);
  anna.scope.restart();  // stops receiving
  constexpr int kQuestions = 300;
  Value flood = Value::list();
  for (int i = 0; i < kQuestions; ++i) flood.push(Value::list({"REQ_GET_ROOM_INFO", Value::list()}));
  EXPECT_LT(anna.send(1, flood), 0);
  anna.listen();
  seconds(1);
  EXPECT_EQ(anna.send(1, flood), 1);
  seconds(1);
  EXPECT_EQ(anna.after, kQuestions);
}

// Otherwise the opponent couldn't send anything, would seem to be offline, and would be blamed for the unfinished
// match.
TEST_F(RoomsTest, AFloodKeepsNobodyElseWaiting) {
  meet();
  bert.scope.restart();  // stops receiving
  Value flood = Value::list();
  for (int i = 0; i < 205; ++i) flood.push(Value::list({"REQ_GET_ROOM_INFO", Value::list()}));
  bert.send(3, flood);
  EXPECT_EQ(anna.say(3, {1}), 1);
}

TEST_F(RoomsTest, ASeatIsTheAccountsOwn) {
  meet();
  carl.seat = anna.seat;
  EXPECT_LT(carl.say(3, {1}), 0);
  ask(carl.client, kRoomLeave, {anna.seat});
  EXPECT_EQ(anna.say(3, {1}), 1);
  // A login on another device ends the session, and with it the seat.
  auto tablet = player();
  ask(tablet, kLogin, {"anna", "secret", 2});
  seconds(1);
  EXPECT_EQ(bert.heard, "1 NTF_USER_LEFT ");
}
