#pragma once
// Replaces the opponent in versus play if no other player has been found. Every five seconds of battle time, it sends
// soldiers and may cast a magic.
#include "rules/battle/Battle.h"

namespace versus {

class PVPRobotAIManager : public base::Object {
 public:
  // The robot's level for a player with these results. It rises with battles and winning streaks, and falls with losing
  // streaks.
  static int difficultyLevel(int battles, int winningStreak, int losingStreak);
  // Creates a robot that plays until the battle ends. Call it before the battle's first tick. With a higher level, the
  // robot's soldiers have more hit points and do more damage.
  static base::Ref<PVPRobotAIManager> attach(battle::Battle& battle, int difficultyLevel = 0);
  void tryOut();  // for testing: immediately casts the freezer and sends a super soldier

  // Where on the lane the battle is, from 1 at the robot's flower to -1 at the player's.
  static double position(const lane::LanxManager& lane);

  PVPRobotAIManager(battle::Battle& battle, double strength) : battle_(battle), strength_(strength) {}

 private:
  void scheduleNextSecond();
  void adjustStrength();
  void sendSoldiers();
  void summon(int kind) { battle_.lane->summonEnemySoldier(kind); }
  void useMagic();
  void cast(int magic, arena::Cell target = {});
  bool chance(int of10000) { return battle_.random.below(10000) < of10000; }

  battle::Battle& battle_;
  const double strength_;  // of the robot's soldiers at the start, compared with the player's
  double tide_ = 0;        // above 0: the robot's soldiers are stronger than at the start; below 0: weaker
  int seconds_ = 0;
  std::int64_t antibioticAt_ = 0, freezerAt_ = 0;  // earliest next use, in ms of battle time
};

}  // namespace versus
