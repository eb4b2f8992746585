#pragma once
// The player's base: a flower, and a character beside it. Each player has chosen his own.
#include "game/common/SpineFigure.h"

namespace common {

class HeartFlowerViewSpine : public SpineFigure {
 public:
  // `type` -1 is the flower that the player has chosen. On the opponent's side it is mirrored.
  explicit HeartFlowerViewSpine(int type = -1, bool ownSide = true);

  void toIdle() { loop(kIdle); }
  void toFun() { once("QuWei"); }
  void toHurt() { once("ShouShang"); }   // is hurt
  void toDeath() { loop("ShouShang"); }  // dies

 protected:
  void arrived() override;

 private:
  const bool ownSide_;
};

// The character that stands beside a flower, above the units.
class PVPCharacterShowMovie : public SpineFigure {
 public:
  static constexpr int kUsualCharacter = 11100;
  explicit PVPCharacterShowMovie(int type = -1, bool ownSide = true);

  void toIdle() { loop(kIdle); }
  void toFun() { once("QuWei"); }
  void toHurt() { once("ShouShang"); }
  void toCheer() { loop("QingZhu"); }  // cheers
  void toDefeat() { loop("ShiBai"); }  // has lost
};

}  // namespace common
