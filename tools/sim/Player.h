#pragma once
// Plays a battle as people do: looks at the board for some seconds, sees a part of what is there, and sometimes thinks
// of magic.
#include "rules/battle/Battle.h"

namespace sim {

struct Skill {
  const char* name;
  int quickest, slowest;  // ms from move to move
  double fours, pairs;    // share of the larger sets, and of two special cells side by side, that it sees
  double purpose;         // how often it looks at wishes, goals, marks and hazards
  double magic;           // share of the chances for magic that it takes
  double suns;            // share of the suns that it taps

  static const Skill weak, average, good;
};

class Player {
 public:
  Player(battle::Battle& battle, const Skill& skill, std::uint64_t seed)
      : battle_(battle), skill_(skill), random_(seed) {}

  void tick(int milliseconds);
  int moves() const { return moves_; }

 private:
  struct Move {
    board::ModelGem *gem, *other;
    double worth = 0;
  };
  bool chance(double share) { return random_.next() < share; }
  void move();
  double worthOf(const Move& move, bool withPurpose);
  double worthOfPair(const board::ModelGem& gem, const board::ModelGem& other);
  double worthOfSet(arena::Cell at, int color, bool withPurpose);
  double purposeOf(const std::vector<arena::Cell>& cells, int color);
  void thinkOfMagic();

  battle::Battle& battle_;
  const Skill& skill_;
  base::Random random_;  // a source of its own, so that the player's thoughts don't change the battle's chances
  board::Types types_;
  int untilMove_ = 3000, moves_ = 0;
};

// Plays until the battle is decided, and a second more; answers how many ms that took. A player who isn't done
// after twenty minutes is stuck.
int playOut(
    battle::Battle& battle, const Skill& skill, std::uint64_t seed, const std::function<void(int time)>& watch = {});

}  // namespace sim
