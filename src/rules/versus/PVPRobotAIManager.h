#pragma once
// Fights for the left side when nobody has come: sends soldiers and casts, every five seconds of the battle.
#include "rules/battle/Battle.h"

namespace versus {

class PVPRobotAIManager : public base::Object {
 public:
  // Before the battle's first tick; it ends with the battle. The level rises with the player's battles and wins, and
  // with it the hit points of the robot's soldiers and the force of their blows.
  static base::Ref<PVPRobotAIManager> attach(battle::Battle& battle, int difficultyLevel = 0);
  void tryOut();  // for testers: a super soldier and the freezer, out of turn

  explicit PVPRobotAIManager(battle::Battle& battle) : battle_(battle) {}

 private:
  void wait();
  void sendSoldiers();
  void summon(int kind) { battle_.lane->summonEnemySoldier(kind, {.isSummon = false}); }
  void useMagic();
  void cast(int magic, arena::Cell target = {});
  bool chance(int of10000) { return battle_.random.below(10000) < of10000; }

  battle::Battle& battle_;
  int cycles_ = 0;
  std::int64_t antibioticAt_ = 0, freezerAt_ = 0;  // ms of the battle: not before
};

}  // namespace versus
