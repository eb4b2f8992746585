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

  int delay = 150;         // ms
  double standsUntil = 0;  // time until which nothing is sent
  void say(std::string type, base::Value values) { waiting_.push_back({std::move(type), std::move(values)}); }
  Messages tick(double now);  // returns the messages that have arrived

  int posts = 0;
  double bytes = 0;

 private:
  Messages waiting_;
  std::deque<std::pair<double, Messages>> underWay_;
  double free_ = 0;
};

struct Weather {
  int delay = 150;    // ms each way
  double stalls = 0;  // how often per minute a connection stalls, each time for up to three seconds
  int breaks = -1;    // the player whose connection breaks: 0, 1, or -1 for none
  int at = 0;         // when it breaks, in ms
  int sleeps = -1;    // the player whose game is in the background for three seconds of each minute
};

// The result of a match. It must be trivially copyable, since worker processes send it through a pipe.
struct Duelled {
  // How a match ends for one player. `Alone`: the opponent's connection was lost; `Cut`: the player's own was lost.
  enum End { None, Won, Lost, Drawn, Alone, Cut };
  End ends[2] = {};      // of host and guest
  int milliseconds = 0;  // length of the battle
  // Each second, the positions of all units on the guest's lane are compared with those on the host's. `near` counts
  // differences of at most 12 px.
  int looks = 0, near = 0;
  int fellTooEarly = 0;         // units that died on the guest's lane while they were still alive on the host's
  int basesOff = 0;             // times that a base had the wrong hit points after a correction
  double posts = 0, bytes = 0;  // requests and bytes per second, of the player who sends or receives more
  bool isSound() const;         // whether both players got matching results, as far as they were still connected
};

Duelled duel(const battle::Battle::Options& options, const Skill& skill, std::uint64_t seed, const Weather& weather);

}  // namespace sim
