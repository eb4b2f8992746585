#pragma once
// Simulates a versus match between two players in one process. Their connections to the room are slow, stall and break.
#include <deque>

#include "rules/versus/Match.h"
#include "rules/versus/Room.h"
#include "sim/Player.h"

namespace sim {

// One direction of a simulated connection. Like `online::RoomConnection`, it sends one request at a time; later
// messages wait, and are sent together in the next one.
class Wire {
 public:
  struct Message {
    std::string type;
    base::Value values;
  };
  using Messages = std::vector<Message>;

  int delay = 150;          // ms
  double stalledUntil = 0;  // time until which nothing is sent
  void send(std::string type, base::Value values) { waiting_.push_back({std::move(type), std::move(values)}); }
  Messages tick(double now);  // returns the messages that have arrived

  int requests = 0;
  double bytes = 0;

 private:
  Messages waiting_;
  std::deque<std::pair<double, Messages>> inTransit_;
  double nextRequestAt_ = 0;
};

struct NetworkConditions {
  int delay = 150;             // ms each way
  double stallsPerMinute = 0;  // how often per minute a connection stalls, each time for up to three seconds
  int brokenPlayer = -1;       // the player whose connection breaks: 0, 1, or -1 for none
  int breakTimeMs = 0;         // when it breaks, in ms
  int pausedPlayer = -1;       // the player whose game is paused for three seconds of each minute, or -1 for none
};

// The result of a match. It must be trivially copyable, since worker processes send it through a pipe.
struct DuelResult {
  // How a match ends for one player. `OpponentDisconnected`: the opponent's connection was lost; `Disconnected`: the
  // player's own was lost.
  enum End { None, Won, Lost, Drawn, OpponentDisconnected, Disconnected };
  End ends[2] = {};      // of host and guest
  int milliseconds = 0;  // length of the battle
  // Each second, the positions of all units on the guest's lane are compared with those on the host's.
  // `closeComparisons` counts differences of at most 20 px: about as far as soldiers walk until the guest hears of it.
  int comparisons = 0, closeComparisons = 0;
  int diedTooEarly = 0;  // units that died on the guest's lane while they were still alive on the host's
  int wrongBases = 0;    // times that a base had the wrong hit points after a correction
  // Per second: the highest number of requests that a player sends, and of bytes that a player sends or receives.
  double requests = 0, bytes = 0;
  bool isConsistent() const;  // whether both players got matching results, as far as they were still connected
};

DuelResult duel(
    const battle::Battle::Options& options, const Skill& skill, std::uint64_t seed,
    const NetworkConditions& conditions);

}  // namespace sim
