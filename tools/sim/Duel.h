#pragma once
// A match between two simulated players in one process, over a room whose lines delay, stall and break.
#include <deque>

#include "rules/versus/Match.h"
#include "rules/versus/Room.h"
#include "sim/Player.h"

namespace sim {

// One way of a line, as `online::RoomConnection` uses it: what is said while a request is under way goes with the next.
class Wire {
 public:
  struct Message {
    std::string type;
    base::Value values;
  };
  using Messages = std::vector<Message>;

  int delay = 150;         // ms
  double standsUntil = 0;  // the line stands still until then; messages sent meanwhile arrive afterwards
  void say(std::string type, base::Value values) { waiting_.push_back({std::move(type), std::move(values)}); }
  Messages tick(double now);  // what arrives

  int posts = 0;
  double bytes = 0;

 private:
  Messages waiting_;
  std::deque<std::pair<double, Messages>> underWay_;
  double free_ = 0;
};

struct Weather {
  int delay = 150;          // ms each way
  double stalls = 0;        // a minute, of up to three seconds
  int breaks = -1, at = 0;  // whose line breaks (-1: nobody's), and how many ms after the beginning
  int sleeps = -1;          // whose program lies in the background for three seconds of each minute
};

// What became of a match. Plain bytes, so that processes can hand it on.
struct Duelled {
  enum End { None, Won, Lost, Drawn, Alone, Cut };  // the other's line was lost, or the own one
  End ends[2] = {};                                 // the host's first
  int milliseconds = 0;                             // of the battle
  int looks = 0, near = 0;                          // at a soldier on both lanes, once a second; at most 12 px apart
  int fellTooEarly = 0;                             // on the guest's lane alone
  int basesOff = 0;                                 // after a correction
  double posts = 0, bytes = 0;                      // a second; of whoever says more
  bool isSound() const;                             // one verdict, the same for all who are still there
};

Duelled duel(const battle::Battle::Options& options, const Skill& skill, std::uint64_t seed, const Weather& weather);

}  // namespace sim
