#pragma once
// Brings players together for versus play. Each match has a room with two seats. This class passes messages between the
// players and the match (`versus::Room`). They are numbered in both directions, so that each arrives once and in order,
// even if it is sent several times. Players who don't receive their messages for ten seconds lose their seats.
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
  base::Value create(const Call& call);  // opens a room, or returns one in which another player waits
  base::Value join(const Call& call);
  base::Value send(const Call& call);
  void receive(const Call& call, const Finish& finish);  // replies as soon as there are messages
  base::Value leaveSeat(const Call& call);

  void leave(std::int64_t account);  // called when the session of this account has ended
  void eachMinute();
  std::size_t size() const { return rooms_.size(); }

 private:
  struct Seat {
    std::string id;
    std::int64_t account;
    std::string from;                 // the player's address, as in `Call`
    std::int64_t wanted;              // the account that the player wants to meet; 0: any
    double since;                     // when the player joined, in ms
    double lastReceivedAt = since;    // when the player last received all messages, in ms
    std::int64_t lastFromPlayer = 0;  // number of the last message from the player
    std::int64_t lastForPlayer = 0;   // number of the last message for the player
    std::int64_t lastSent = 0;        // number of the last message that was sent to the player
    bool hasConfirmed = true;         // whether the player has confirmed all of these
    std::deque<base::Value> messages = {};
    Finish openReceive = {};  // replies to the player's open `receive`
    double waitingSince = 0;
  };
  struct Room {
    std::string id, type;
    std::int64_t owner;
    bool visible;
    base::Value data;
    double since;  // when it was opened, in ms
    versus::Room match;
    bool wasLeft = false;          // the last player has left the room
    std::int64_t reservedFor = 0;  // the account for which the room is reserved for some seconds
    double reservedAt = 0;
    std::list<Seat> seats = {};
  };

  Room* waitingRoom(const std::string& type, const base::Value& data, const Call& call);
  bool canPlay(std::int64_t account, const std::string& from) const;
  bool canMeet(const Room& room, const Call& call) const;
  // Whether the player who joins becomes the host. Also notes who the host is, since this influences later matches.
  bool becomesHost(const Room& room, const Call& call);
  Seat* seatOf(std::int64_t account);
  Seat& seatOf(const Call& call, Room** room = nullptr);
  void queueMessage(std::int64_t account, const std::string& type, const base::Value& values);
  void deliver(Seat& seat);
  void removeSeat(Room& room, std::list<Seat>::iterator seat);
  void updateOwner(Room& room);
  void countSpoiledMatch(const Room& room, std::int64_t leaver);
  void checkSeats();  // removes players who don't respond, and closes empty rooms

  Database& data_;
  std::list<Room> rooms_;
  // Limits how many matches a player can spoil by joining but not fighting, for each account and for each address.
  // Thousands of players may share an address, such as in a mobile network. So there, each match that is fought makes
  // up for a spoiled one.
  RateLimit<std::int64_t> spoiledMatches_{3, 1 / 600.};
  RateLimit<std::string> spoiledMatchesFrom_{10, 1 / 60.};
  // How often a player has waited in vain for another one, with keys from `opponentKey`. Once is allowed, since a
  // connection may break.
  RateLimit<std::string> waitedInVain_{2, 1 / 600.};
  // How many matches each account, and each address, has hosted lately. An address may have many accounts, so it is
  // counted as well, unless both players have the same one.
  RateLimit<std::int64_t> hosted_{1000, 1 / 3600.};
  RateLimit<std::string> hostedFrom_{1000, 1 / 3600.};
  platform::RepeatingTimer timer_{500};
  base::Scope scope_;
};

}  // namespace service
