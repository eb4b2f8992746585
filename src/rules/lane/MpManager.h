#pragma once
// The player's mana in one battle. Suns add to it, magics and the hint spend it. A cast costs nothing by itself: who
// asks for one pays.
#include "rules/arena/Arena.h"

namespace lane {

inline constexpr core::Event<int> SYNC_PLAYER_MP{"sync_player_mp"};  // the mana now

class MpManager {
 public:
  explicit MpManager(arena::Arena& battle);
  static MpManager* getExistInstance();  // of the battle that has its turn; none between battles

  int mp() const { return currentMp_; }
  int maxMp() const { return maxMp_; }
  bool isMpFull() const { return currentMp_ >= maxMp_; }
  enum Sun { FromSky, Small };
  void addOneSunToMp(Sun sun = FromSky);
  void recoverMp(int value = -1);  // -1: all of it
  bool useMagic(int mpCost);       // false: there is too little, and nothing was taken

 private:
  void set(int mp);
  arena::Arena& battle_;
  int maxMp_, currentMp_, sun_, smallSun_;
};

}  // namespace lane
