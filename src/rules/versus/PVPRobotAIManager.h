#pragma once
// Replaces the opponent in versus play if no other player has been found. Every five seconds of battle time, it sends
// soldiers and may cast a magic.
#include "rules/battle/Battle.h"

namespace versus {

class PVPRobotAIManager : public base::Object {
 public:
  // Creates a robot that plays until the battle ends. Call it before the battle's first tick. With a higher level, the
  // robot's soldiers have more hit points and do more damage.
  static base::Ref<PVPRobotAIManager> attach(battle::Battle& battle, int difficultyLevel = 0);
  void tryOut();  // for testing: immediately casts the freezer and sends a super soldier

  explicit PVPRobotAIManager(battle::Battle& battle) : battle_(battle) {}

 private:
  void scheduleNextMove();
  void sendSoldiers();
  void summon(int kind) { battle_.lane->summonEnemySoldier(kind); }
  void useMagic();
  void cast(int magic, arena::Cell target = {});
  bool chance(int of10000) { return battle_.random.below(10000) < of10000; }

  battle::Battle& battle_;
  int cycles_ = 0;
  std::int64_t antibioticAt_ = 0, freezerAt_ = 0;  // earliest next use, in ms of battle time
};

}  // namespace versus
