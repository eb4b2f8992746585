/*
 * Drives a `Room` through whole matches without any network: messages go in through `handle`, and
 * a callback records what the room sends to each player. A match needs a fixed order of calls:
 * both players join, both ask for the room, then both report that their battle scene is ready.
 * Time never passes by itself, as the tests hand it in with each message or through `tick`, in
 * milliseconds. Many tests are tables of cases, and each case gets a new room, so that limits used
 * up or results accepted in one can't affect the next.
 */
#include "rules/versus/Room.h"

#include <gtest/gtest.h>

#include "platform/data/Json.h"
#include "rules/versus/Vary.h"

using namespace versus;
using base::Value;

namespace {

constexpr int kHost = 7, kGuest = 9;

// Both clients of one room. The room's callback holds `this`, so the object must stay where it was
// created: a copy's room would still write into the original.
struct RoomClients {
  Room room{Value::record(), [this](std::int64_t account, const std::string& type, const Value& values) {
              // The comparison picks the index: 1 for the guest, 0 for any other account. A space
              // ends each type, so one string shows which messages came, how many and in what
              // order.
              received[account == kGuest] += type + " ";
              // The content is the last of the values. If it isn't JSON, `last` keeps the content
              // of an earlier message.
              if (auto info = platform::parseJson(values.at(values.size() - 1).text())) last = *info;
            }};
  std::string received[2];
  // Shared by both players: the latest readable content, whoever received it.
  Value last;
  double now = 0;

  void send(int account, const std::string& type, const std::string& content = "") {
    room.handle(account, type, Value::list({content}), now);
  }
  // The host joins first, which makes it the host. The device claims user ID 1, which is neither
  // account's, so that a test can tell whether the room replaces it.
  void joinBoth() {
    for (int account : {kHost, kGuest})
      room.join(account, "Anna", write(JoinRecord{.userID = "1", .pvpScoreLevel = 3}, Sender::Device));
    for (int account : {kHost, kGuest}) send(account, "REQ_GET_ROOM_INFO");
  }
  // The battle begins at time 0, so a `now` set later is also the age of the battle. The logs are
  // emptied to let a test compare only what follows, but `last` is kept.
  void startBattle() {
    joinBoth();
    for (int account : {kHost, kGuest}) send(account, "NTF_CLIENT_BATTLE_SCENE_OK");
    received[0].clear();
    received[1].clear();
  }
};

// `more` goes in before the closing brace, so it must start with a comma.
std::string magic(int id, const char* more = "") {
  return R"({"magicID":)" + std::to_string(id) + R"(,"magicRangeType":1000,"targetCol":0,"targetRow":0)" + more + "}";
}

}  // namespace

// Only the host hears NTF_USER_JOINED, since it was already in the room when the guest came.
TEST(Room, PreparesAMatchOfTwoPlayers) {
  RoomClients clients;
  clients.joinBoth();
  EXPECT_EQ(clients.received[0], "NTF_USER_JOINED REQ_GET_ROOM_INFO NTF_ENTER_BATTLE_PREPARE ");
  EXPECT_EQ(clients.received[1], "REQ_GET_ROOM_INFO NTF_ENTER_BATTLE_PREPARE ");
  const Value& players = clients.last["Players"];
  EXPECT_TRUE(players.at(0)["IsHost"].boolean());
  EXPECT_FALSE(players.at(1)["IsHost"].boolean());
  EXPECT_EQ(players.at(1)["JoinData"]["userID"].text(), "9");  // the account's ID, not the one from the device
  EXPECT_EQ(players.at(1)["JoinData"]["pvpScoreLevel"].integer(), 3);
}

// The room forwards a message to both players only if its sender may send it, at this time and with this content.
TEST(Room, ForwardsOnlyAllowedMessages) {
  struct Case {
    const char* what;
    int account;
    std::string type, content;
    bool isForwarded;
    double at = 1000;
  };
  // The smallest lane report that is accepted. With 40000 spaces after it, it is still valid JSON,
  // so only its length can be the reason to refuse it.
  const std::string process = R"({"player":{"units":[]},"enemy":{"units":[]}})";
  // Many cases differ from a neighbour in one respect, which shows what decides. The same lane
  // report passes from the host and not from the guest, and magic 70000 passes from the guest
  // until it claims the other side with `isUserPlayer`.
  for (const Case& test : {
           Case{"the host's lane", kHost, "NTF_BATTLE_PROCESS_INFOS", process, true},
           Case{"the guest's lane", kGuest, "NTF_BATTLE_PROCESS_INFOS", process, false},
           Case{"a result from the guest", kGuest, "NTF_BATTLE_RESULT", R"({"isWinner":1})", false, 60000},
           Case{"a result sooner than anybody can win", kHost, "NTF_BATTLE_RESULT", R"({"isWinner":0})", false, 24000},
           Case{"an invalid result", kHost, "NTF_BATTLE_RESULT", R"({"isWinner":7})", false, 60000},
           Case{"the battle has already begun", kGuest, "NTF_CLIENT_BATTLE_SCENE_OK", "", false},
           Case{"a message that only the room may send", kGuest, "NTF_USER_LEFT", "{}", false},
           Case{"a stranger", 11, "NTF_MAGIC_USED", magic(70000), false},
           Case{"magic", kGuest, "NTF_MAGIC_USED", magic(70000), true},
           Case{"magic for the other side", kGuest, "NTF_MAGIC_USED", magic(70000, R"(,"isUserPlayer":true)"), false},
           Case{"magic that nobody has", kGuest, "NTF_MAGIC_USED", magic(50010), false},
           Case{"magic of a dying unit", kHost, "NTF_MAGIC_USED", magic(861, R"(,"isUserPlayer":true)"), true},
           Case{"magic of a dying unit, from the guest", kGuest, "NTF_MAGIC_USED", magic(861), false},
           Case{"no JSON", kGuest, "NTF_MAGIC_USED", "{{", false},
           Case{"too long", kHost, "NTF_BATTLE_PROCESS_INFOS", process + std::string(40000, ' '), false},
       }) {
    SCOPED_TRACE(test.what);
    RoomClients clients;
    clients.startBattle();
    clients.now = test.at;
    clients.send(test.account, test.type, test.content);
    EXPECT_EQ(clients.received[0], test.isForwarded ? test.type + " " : "");
    // The sender gets its own message back too, so both logs must be equal, whether forwarded or
    // refused.
    EXPECT_EQ(clients.received[1], clients.received[0]);
  }
}

TEST(Room, LimitsHowOftenMagicIsCast) {
  RoomClients clients;
  clients.startBattle();
  // Empties the log before each cast, so that a message in it can only come from this one.
  auto isForwarded = [&](int account, double seconds) {
    clients.received[0].clear();
    clients.now = seconds * 1000;
    clients.send(account, "NTF_MAGIC_USED", magic(30000));
    return !clients.received[0].empty();
  };
  // Each player has a wait of their own: the guest may cast at 46 s although the host was refused
  // at 45 s. The host's refused attempt doesn't start the wait again, or 55 s, only 10 s later,
  // would be refused as well.
  EXPECT_TRUE(isForwarded(kHost, 1));
  EXPECT_FALSE(isForwarded(kHost, 45));
  EXPECT_TRUE(isForwarded(kGuest, 46));
  EXPECT_TRUE(isForwarded(kHost, 55));  // allowed some seconds early, since the first one may have been delayed
}

// Whatever the players send, the room forwards only valid units, and the match can still be won.
TEST(Room, SurvivesNonsenseInEveryField) {
  const std::pair<const char*, const char*> messages[] = {
      {"REQ_GET_ROOM_INFO", "1"},
      {"NTF_CLIENT_CANCEL_SOLDIER_INFOS", "[1,2]"},
      {"NTF_MAGIC_USED",
       R"({"isHost":true,"magicRangeType":1,"magicID":10000,"isUserPlayer":false,"targetCol":4,"targetRow":0})"},
      {"NTF_BATTLE_PROCESS_INFOS", R"({"time":5,"player":{"units":[{"index":1,"type":1,"isPlayer":true,"isDead":false,)"
                                   R"("hp":3,"x":50,"y":117,"buffs":[]}],"deadUnits":[]},"enemy":{"units":[]}})"},
  };
  // First, the unchanged messages must be accepted. Otherwise, the variants below would be refused
  // for some other reason than their odd value, and the test would prove nothing.
  RoomClients accepting;
  accepting.startBattle();
  for (auto& [type, content] : messages) accepting.send(kHost, type, content);
  // The list of soldiers isn't forwarded by itself. Its two entries arrive inside the lane report
  // that follows, so the order of the messages matters here.
  EXPECT_EQ(accepting.received[0], "REQ_GET_ROOM_INFO NTF_MAGIC_USED NTF_BATTLE_PROCESS_INFOS ");
  EXPECT_EQ(accepting.last["Players"].at(0)["CancelSoldierInfos"].size(), 2u);
  // Units under "player" in the host's report end up with the guest, the second of the players.
  // Those under "enemy" are the host's.
  EXPECT_EQ(accepting.last["Players"].at(1)["BattleProcessUnitInfos"].size(), 1u);
  for (int account : {kHost, kGuest})
    for (auto& [type, content] : messages) {
      SCOPED_TRACE(type);
      vary(*platform::parseJson(content), [&](const Value& other) {
        RoomClients clients;  // a new room for each message, since a room limits how many it reads
        clients.startBattle();
        clients.now = 1000;
        // Each variant is sent twice: here as the JSON text of a normal message, or as an empty
        // text if it can't be written as JSON, and then in place of the whole list of values.
        clients.send(account, type, platform::writeJson(other).value_or(""));
        clients.room.handle(account, type, other, clients.now);
        for (const Value& player : clients.last["Players"].items())
          for (const Value& unit : player["BattleProcessUnitInfos"].items()) {
            // ASSERT leaves only the lambda, so the remaining variants are still tried.
            ASSERT_TRUE(read<UnitRecord>(unit));
            // The limits matter for variants such as 1e300 for "x" or -1 for "hp", which must not
            // reach a player as they are.
            EXPECT_TRUE(unit["Hp"].real() >= 0 && unit["Hp"].real() <= 1e6 && std::abs(unit["x"].real()) <= 1100);
          }
        // At 60 s a result is no longer too early. Who wins isn't checked, only that the odd
        // message hasn't kept the match from ending.
        clients.now = 60000;
        clients.send(kHost, "NTF_BATTLE_RESULT", R"({"isWinner":0})");
        EXPECT_TRUE(clients.received[1].ends_with("NTF_BATTLE_RESULT "));
      });
    }
}

// The room gives each new soldier a number. With the next report of the host's lane, it sends the soldier to both
// players.
TEST(Room, NumbersSoldiers) {
  RoomClients clients;
  clients.startBattle();
  // Of these seven, only 3, "2" and 10 are taken, and they get the numbers 1 to 3. The refused
  // entries use up no number.
  clients.send(kGuest, "NTF_CLIENT_CANCEL_SOLDIER_INFOS", R"([3,0,"2",1000,{},1e9,10])");
  // Both players share one count, so the host's first soldier gets number 4.
  clients.send(kHost, "NTF_CLIENT_CANCEL_SOLDIER_INFOS", "[1]");
  // A list this long is dropped as a whole, not cut to an allowed length: none of its soldiers
  // appears below.
  clients.send(kHost, "NTF_CLIENT_CANCEL_SOLDIER_INFOS", "[1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1,1]");
  std::string soldiers;
  // The second report must bring no soldiers, since each is sent only once.
  for (int i = 0; i < 2; ++i) {
    clients.send(kHost, "NTF_BATTLE_PROCESS_INFOS", "{}");
    for (const Value& player : clients.last["Players"].items())
      for (const Value& soldier : player["CancelSoldierInfos"].items())
        soldiers += (player["IsHost"].boolean() ? "host " : "guest ") + soldier["Type"].text() + "#" +
                    soldier["Index"].text() + " ";
  }
  // The host comes first because the players are listed in that order, not because of the numbers.
  EXPECT_EQ(soldiers, "host 1#4 guest 3#1 guest 2#2 guest 10#3 ");
}

TEST(Room, LimitsSoldiersOfAPlayer) {
  RoomClients clients;
  clients.startBattle();
  std::size_t sent = 0;
  // The guest asks for 60 * 10 * 4 = 2400 soldiers within 29.5 s, and gets 64.
  for (int halfSeconds = 0; halfSeconds < 60; ++halfSeconds) {
    clients.now = halfSeconds * 500;
    for (int i = 0; i < 10; ++i) clients.send(kGuest, "NTF_CLIENT_CANCEL_SOLDIER_INFOS", "[1,2,3,4]");
    // The sum below relies on this report being forwarded. After a refused one, `last` would still
    // hold the previous report, and its soldiers would be counted twice.
    clients.send(kHost, "NTF_BATTLE_PROCESS_INFOS", "{}");
    for (const Value& player : clients.last["Players"].items()) sent += player["CancelSoldierInfos"].size();
  }
  EXPECT_EQ(sent, 64u);
}

// A player with a modified game must not be able to fill the opponent's memory, or to slow down the opponent's game.
TEST(Room, LimitsMessagesOfAPlayer) {
  struct Case {
    std::string type, content;
    std::size_t received;
  };
  // All 200 messages come at time 0, so no allowance can grow back meanwhile. Reports are limited
  // by number and also by size: 40 short ones pass, but only 20 of about 30000 bytes. For magic,
  // the limit depends on the ID.
  for (const Case& test : {
           Case{"NTF_BATTLE_PROCESS_INFOS", "{}", 40},
           Case{"NTF_BATTLE_PROCESS_INFOS", "{}" + std::string(30000, ' '), 20},
           Case{"NTF_MAGIC_USED", magic(60000), 2},
           Case{"NTF_MAGIC_USED", magic(70000), 4},
           Case{"NTF_MAGIC_USED", magic(861), 76},
       }) {
    // Cuts the text, or a failure would print 30000 spaces.
    SCOPED_TRACE(test.content.substr(0, 100) + std::to_string(test.received));
    RoomClients clients;
    clients.startBattle();
    for (int i = 0; i < 200; ++i) clients.send(kHost, test.type, test.content);
    // Derives the number of messages from the length of the log: 40 reports of 24 letters and a
    // space make 1000 characters.
    EXPECT_EQ(clients.received[1].size(), test.received * (test.type + " ").size());
  }
}

// Only the first result counts, and after it both players may leave. The host can only win if one of its soldiers has
// been in the guest's half of the lane.
TEST(Room, AcceptsOnlyTheFirstResult) {
  struct Case {
    const char *what, *result;  // `result`: message of the host
    double at;
    const char* received;
    int winner, points;  // the host's result (0: won, 1: lost, 2: drawn) and points
    // At 300 the soldier counts as having attacked, at 400 it doesn't. The claimed win then
    // becomes a loss with 5 points.
    int soldier = 300;   // x position of the host's first soldier on the lane
  };
  for (const Case& test : {
           Case{"the host wins", R"({"isWinner":0})", 60000, "NTF_BATTLE_RESULT ", 0, 15},
           Case{"the guest wins", R"({"isWinner":1})", 60000, "NTF_BATTLE_RESULT ", 1, 5},
           Case{
               "the host claims to win, but has never attacked", R"({"isWinner":0})", 60000, "NTF_BATTLE_RESULT ", 1, 5,
               400},
           Case{"the host wins sooner than the best can", R"({"isWinner":0})", 9000, "NTF_BATTLE_RESULT ", 0, 15},
           Case{"too late", R"({"isWinner":0})", 360000, "NTF_BATTLE_TIMING_LIMIT ", 2, 8},
       }) {
    SCOPED_TRACE(test.what);
    RoomClients clients;
    clients.startBattle();
    Value soldier = write(UnitRecord{.index = 1, .type = 1, .x = test.soldier}, Sender::Device);
    std::string lane = *platform::writeJson(Value::list({soldier}));
    // The host's own soldiers are listed under "enemy".
    clients.send(kHost, "NTF_BATTLE_PROCESS_INFOS", R"({"player":{"units":[]},"enemy":{"units":)" + lane + "}}");
    // Forgets the forwarded lane report, so that the logs hold only the end of the match.
    for (std::string& received : clients.received) received.clear();
    clients.now = test.at;
    // After the result of the case, the host claims each of the two outcomes. Neither may change
    // the winner or be forwarded again.
    for (const char* result : {test.result, R"({"isWinner":0})", R"({"isWinner":1})"})
      clients.send(kHost, "NTF_BATTLE_RESULT", result);
    // The logs are read only after this late tick and the host's leaving. So a result that came at
    // 9 s must count by then, and no NTF_USER_LEFT may follow the end.
    clients.room.tick(400000);
    clients.room.leave(kHost);
    EXPECT_EQ(clients.received[0], test.received);
    EXPECT_EQ(clients.received[1], test.received);
    EXPECT_EQ(clients.last["Players"].at(0)["IsWinner"].integer(), test.winner);
    EXPECT_EQ(clients.last["Players"].at(0)["RewardScore"].integer(), test.points);
    // Both players share 20 points after a win: 15 and 5. A draw gives only 16, so the guest gets
    // 20 - 8 - 4 = 8.
    EXPECT_EQ(clients.last["Players"].at(1)["RewardScore"].integer(), 20 - test.points - (test.winner == 2) * 4);
  }
}

TEST(Room, BlamesThePlayerWhoPreventedAMatch) {
  struct Case {
    const char* what;
    std::vector<int> askers, readyPlayers;
    double after;  // ms
    // Empty if neither player is to blame.
    std::optional<std::int64_t> playerToBlame;
    int leaver = kHost;
  };
  const std::vector<int> none, host = {kHost}, guest = {kGuest}, both = {kHost, kGuest};
  for (const Case& test : {
           Case{"the host leaves before any player has asked for the room", none, none, 1000, kHost},
           Case{"the host leaves a guest who never asks for the room", host, none, 10000, std::nullopt},
           Case{"the host leaves before their own battle is ready", both, guest, 1000, kHost},
           Case{"the host leaves before either battle is ready", both, none, 1000, kHost},
           Case{"the host leaves soon after their own battle is ready", both, host, 15000, kHost},
           Case{"the host leaves after waiting long for the other", both, host, 30000, kGuest},
           Case{"the host leaves a battle that has just begun", both, both, 22000, kHost},
           Case{"the guest leaves a battle that has just begun", both, both, 4000, kGuest, kGuest},
           Case{"the guest leaves, since the host's lane is paused", both, both, 6000, kHost, kGuest},
           Case{"the host leaves a battle that has lasted long enough", both, both, 30000, std::nullopt},
       }) {
    SCOPED_TRACE(test.what);
    RoomClients clients;
    for (int account : both) clients.room.join(account, "", {});
    for (int account : test.askers) clients.send(account, "REQ_GET_ROOM_INFO");
    for (int account : test.readyPlayers) clients.send(account, "NTF_CLIENT_BATTLE_SCENE_OK");
    // Everything before happened at time 0, so `after` is also how long the players have waited or
    // fought. Nobody really leaves: the room is only asked whom it would blame if `leaver` did. No
    // lane report is ever sent, which is why the guest may go without blame after 6 s, but not
    // after 4 s.
    clients.room.tick(test.after);
    EXPECT_EQ(clients.room.playerToBlame(test.leaver), test.playerToBlame);
  }
}

// Leaving has two meanings. Before the players have asked for the room, it only frees a place,
// which even the same player can take again. Once a battle is being prepared, it ends the match:
// the other player is told, their later report of being ready starts nothing, and the room takes
// nobody new.
TEST(Room, EndsTheMatchWhenAPlayerLeaves) {
  RoomClients clients;
  clients.room.join(kHost, "Anna", {});
  clients.room.join(kGuest, "Bert", {});
  clients.room.leave(kHost);  // no battle is being prepared yet, so the room waits for somebody else
  EXPECT_TRUE(clients.room.isWaiting());
  clients.room.join(kHost, "Anna", {});
  for (int account : {kHost, kGuest}) clients.send(account, "REQ_GET_ROOM_INFO");
  clients.received[1].clear();
  clients.room.leave(kHost);
  clients.send(kGuest, "NTF_CLIENT_BATTLE_SCENE_OK");
  EXPECT_EQ(clients.received[1], "NTF_USER_LEFT ");
  EXPECT_FALSE(clients.room.isWaiting());
}
