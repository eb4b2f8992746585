#pragma once
// Brings players together for versus play. Each match has a room with two seats. This class passes messages between the
// players and the match (`versus::Room`). All messages are numbered, so that each arrives once and in order, even if it
// is sent several times. Players who don't receive their messages for twelve seconds lose their seats.
#include <deque>
#include <list>

#include "base/Scope.h"
#include "platform/time/Timers.h"
#include "rules/versus/Room.h"
#include "service/Call.h"
#include "service/Database.h"
#include "service/RateLimit.h"

namespace service {

class Rooms {
 public:
  explicit Rooms(Database& data);

  base::Value list(const Call& call);
  base::Value create(const Call& call);  // returns an existing room that fits, or opens a new one
  base::Value join(const Call& call);
  base::Value send(const Call& call);
  void receive(const Call& call, const Finish& finish);  // replies when there are messages, or after two seconds
  base::Value leave(const Call& call);

  void removePlayer(std::int64_t account);  // call this when the account's session ends
  void eachMinute();
  std::size_t size() const { return rooms_.size(); }

 private:
  struct Seat {
    std::string id;
    std::int64_t account;
    std::string from;                  // the player's address, as in `Call`
    std::int64_t wanted;               // the account that the player wants to meet; 0: any
    double joinedAt;                   // when the player joined, in ms
    double lastReceivedAt = joinedAt;  // last reply to `receive` while `hasConfirmed` was true, in ms
    std::int64_t lastFromPlayer = 0;   // number of the last message from the player
    std::int64_t lastForPlayer = 0;    // number of the last message for the player
    std::int64_t lastSent = 0;         // number of the last message that was sent to the player
    bool hasConfirmed = true;          // whether the player has confirmed all messages up to `lastSent`
    std::deque<base::Value> messages = {};
    Finish openReceive = {};  // replies to the player's open `receive` request
    double waitingSince = 0;  // when that request came, in ms
  };
  struct Room {
    std::string id, type;
    std::int64_t owner;
    bool visible;
    base::Value data;
    double openedAt;  // when it was opened, in ms
    versus::Room match;
    bool wasLeft = false;          // whether the room is empty because its last player has left
    std::int64_t reservedFor = 0;  // the account for which the room is reserved for some seconds, or 0
    double reservedAt = 0;         // in ms
    std::list<Seat> seats = {};
  };

  Room* findWaitingRoom(const std::string& type, const base::Value& data, const Call& call);
  bool canPlay(std::int64_t account, const std::string& from) const;
  bool canMeet(const Room& room, const Call& call) const;
  // Chooses the host when the second player joins, and returns whether it is that player. Counts it for later choices.
  bool chooseHost(const Room& room, const Call& call);
  // The player's seat, and its room. Both are null if the player has none.
  struct Place {
    Room* room;
    Seat* seat;
    // The player doesn't know about the seat, because the reply to `join` was lost.
    bool isForgotten() const { return seat && !seat->lastFromPlayer; }
  };
  Place placeOf(std::int64_t account);
  Place placeOf(const Call& call);  // throws an exception if the player has lost the seat that the request names
  void queueMessage(std::int64_t account, const std::string& type, const base::Value& values);
  void deliver(Seat& seat);
  void removeSeat(Room& room, Seat& seat);
  void updateOwner(Room& room);
  void countSpoiledMatch(const Room& room, std::int64_t leaver);
  void checkSeats();  // removes players who don't respond, and closes empty rooms

  Database& data_;
  std::list<Room> rooms_;
  // Limits how many matches a player can spoil by joining but not fighting. There is one limit for each account and one
  // for each address. Thousands of players may share an address, for example in a mobile network, so every match that
  // is fought to the end there makes up for a spoiled one.
  RateLimit<std::int64_t> spoiledMatches_{3, 1 / 600.};
  RateLimit<std::string> spoiledMatchesFrom_{10, 1 / 60.};
  // Counts how often a player has waited in vain for a certain opponent, with keys from `opponentKey`. After the second
  // time, the two don't meet for a while. Once is allowed, since a connection may break.
  RateLimit<std::string> waitedInVain_{2, 1 / 600.};
  // Count how many matches each account and each address has hosted lately. Addresses count because somebody may have
  // many accounts. If both players have the same address, the match doesn't count for it.
  RateLimit<std::int64_t> hosted_{1000, 1 / 3600.};
  RateLimit<std::string> hostedFrom_{1000, 1 / 3600.};
  platform::RepeatingTimer timer_{500};
  base::Scope scope_;
};

}  // namespace service
