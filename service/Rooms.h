#pragma once
// Seats players who want to meet, and takes what they say to the match between them and back. Messages are numbered
// both ways: each arrives once and in order, however often it is sent. A player who hasn't taken what is there for him
// for ten seconds has lost his seat, whatever he says.
#include <deque>
#include <list>

#include "base/Scope.h"
#include "platform/time/Timers.h"
#include "rules/versus/Room.h"
#include "service/Allowance.h"
#include "service/Call.h"
#include "service/Database.h"

namespace service {

class Rooms {
 public:
  explicit Rooms(Database& data);

  base::Value list(const Call& call);
  base::Value create(const Call& call);  // opens a room, or gives one in which somebody waits already
  base::Value join(const Call& call);
  base::Value send(const Call& call);
  void receive(const Call& call, const Finish& finish);  // answers as soon as there is news
  base::Value leaveSeat(const Call& call);

  void leave(std::int64_t account);  // called when the session of this account has ended
  void eachMinute();
  std::size_t size() const { return rooms_.size(); }

 private:
  struct Seat {
    std::string id;
    std::int64_t account;
    std::string from;         // the player's address
    std::int64_t wanted;      // the account that he wants to meet; 0: any
    double since;             // when he sat down, in ms
    double heard = since;     // when he last took what there was for him, in ms
    std::int64_t taken = 0;   // number of the last message from the player
    std::int64_t newest = 0;  // number of the last message for the player
    std::int64_t told = 0;    // number of the last one that has been given to him
    bool hasAll = true;       // when he asked last, he had all of these
    std::deque<base::Value> messages = {};
    Finish waiting = {};  // answers the player's open `receive`
    double waitingSince = 0;
  };
  struct Room {
    std::string id, type;
    std::int64_t owner;
    bool visible;
    base::Value data;
    double since;  // when it was opened, in ms
    versus::Room match;
    bool wasLeft = false;      // by the last who sat there
    std::int64_t offered = 0;  // the account to which the room is offered for a moment
    double offeredAt = 0;
    std::list<Seat> seats = {};
  };

  Room* waitingRoom(const std::string& type, const base::Value& data, const Call& call);
  bool mayPlay(std::int64_t account, const std::string& from) const;
  bool mayMeet(const Room& room, const Call& call) const;
  bool becomesHost(const Room& room, const Call& call);  // whether he does who joins now; counts whoever it is
  Seat* seatOf(std::int64_t account);
  Seat& seatOf(const Call& call, Room** room = nullptr);
  void post(std::int64_t account, const std::string& type, const base::Value& values);
  void answer(Seat& seat);
  void end(Room& room, std::list<Seat>::iterator seat);
  void updateOwner(Room& room);
  void noteEnd(const Room& room, std::int64_t leaver);
  void look();  // takes seats from players who are silent, and closes empty rooms

  Database& data_;
  std::list<Room> rooms_;
  // Matches to which a player came, but didn't fight: those of each account, and of each address. Thousands may share
  // one, as in a telephone network, so there each match that is fought makes up for one of these.
  Allowance<std::int64_t> spoilt_{3, 1 / 600.};
  Allowance<std::string> spoiltFrom_{10, 1 / 60.};
  Allowance<std::string> metInVain_{2, 1 / 600.};  // by `meeting`; a line may break once
  // Matches in which an account was host lately, and those of an address, whose accounts may be many, against others.
  Allowance<std::int64_t> hosted_{1000, 1 / 3600.};
  Allowance<std::string> hostedFrom_{1000, 1 / 3600.};
  platform::RepeatingTimer timer_{500};
  base::Scope scope_;
};

}  // namespace service
