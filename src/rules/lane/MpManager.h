#pragma once
// The player's mana in one battle. Suns add to it; magics and hints cost some. Casting a magic doesn't deduct mana: the
// caller has to call `useMagic` as well.
#include "rules/arena/Arena.h"

namespace lane {

inline constexpr core::Event<int> SYNC_PLAYER_MP{"sync_player_mp"};  // the current mana

class MpManager {
 public:
  explicit MpManager(arena::Arena& arena);
  static MpManager* getExistInstance();  // mana of `Arena::current()`; null if there is none

  int mp() const { return currentMp_; }
  int maxMp() const { return maxMp_; }
  bool isMpFull() const { return currentMp_ >= maxMp_; }
  enum Sun { FromSky, Small };
  void addOneSunToMp(Sun sun = FromSky);
  void recoverMp(int value = -1);  // -1: fills it up
  bool useMagic(int mpCost);       // deducts the cost; if there isn't enough mana, deducts nothing and returns false

 private:
  void set(int mp);
  arena::Arena& arena_;
  int maxMp_, currentMp_, sun_, smallSun_;
};

}  // namespace lane
