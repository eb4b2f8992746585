#pragma once
// Simulates a player in a battle, who thinks for some seconds before each move, overlooks some of the good moves, and
// uses magic only now and then.
#include <limits>

#include "rules/battle/Battle.h"

namespace sim {

// How well a player plays. The `double` values are probabilities.
struct Skill {
  const char* name;
  int quickest, slowest;  // ms between two moves
  double fours, pairs;    // notices a match of more than three gems; notices two special gems side by side
  double purpose;         // considers wishes, goals, marks and hazards in a move
  double magic;           // uses an opportunity for magic
  double suns;            // taps a sun

  static const Skill beginner, weak, average, good;  // beginners only see matches of three, and use no magic
};

class Player {
 public:
  Player(battle::Battle& battle, const Skill& skill, std::uint64_t seed)
      : battle_(battle), skill_(skill), random_(seed) {}

  void tick(int milliseconds);

 private:
  struct Move {
    board::ModelGem *gem, *other;
    double worth = 0;
  };
  bool chance(double share) { return random_.next() < share; }
  void move();
  double worthOf(const Move& move, bool withPurpose);
  double worthOfPair(const board::ModelGem& gem, const board::ModelGem& other);
  double worthOfMatch(arena::Cell at, int color, bool withPurpose);
  double purposeOf(const std::vector<arena::Cell>& cells, int color);
  void useMagic();

  battle::Battle& battle_;
  const Skill& skill_;
  base::Random random_;  // the battle has its own, which the player must not affect
  board::Types types_;
  int untilMove_ = 3000;
};

// Plays until the battle has a result, and for one more second. Returns the time until the result in ms. Gives up after
// twenty minutes. Calls `watch` after each step. From `handsOff` on, the player no longer touches the screen.
int playOut(
    battle::Battle& battle, const Skill& skill, std::uint64_t seed, const std::function<void(int time)>& watch = {},
    int handsOff = std::numeric_limits<int>::max());

}  // namespace sim
