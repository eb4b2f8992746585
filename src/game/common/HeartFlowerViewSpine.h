#pragma once
// The figures of a player's base: the heart flower, and a character beside it.
#include "game/common/SpineFigure.h"

namespace common {

class HeartFlowerViewSpine : public SpineFigure {
 public:
  // A `type` of -1 is the flower that the player has chosen. Without `ownSide`, the flower is mirrored.
  explicit HeartFlowerViewSpine(int type = -1, bool ownSide = true);

  void toIdle() { loop(kIdle); }
  void toFun() { once("QuWei"); }
  void toHurt() { once("ShouShang"); }
  void toDeath() { loop("ShouShang"); }

 protected:
  void onLoaded() override;

 private:
  const bool ownSide_;
};

// The character that stands beside a flower, in front of the units. A `type` of -1 is the usual character.
class PVPCharacterShowMovie : public SpineFigure {
 public:
  static constexpr int kUsualCharacter = 11100;
  explicit PVPCharacterShowMovie(int type = -1, bool ownSide = true);

  void toIdle() { loop(kIdle); }
  void toFun() { once("QuWei"); }
  void toHurt() { once("ShouShang"); }
  void toCheer() { loop("QingZhu"); }
  void toDefeat() { loop("ShiBai"); }
};

}  // namespace common
