/*
 * Holds one constant set of rules for each kind of battle and hands out references to it, which
 * stay valid until the program ends. Fields not named here keep the defaults of `Mode`.
 */
#include "rules/arena/Mode.h"

namespace arena {

const Mode& Mode::of(Kind kind) {
  static const Mode campaign{};
  static const Mode challenge{.kind = Challenge, .troopsByResearch = false, .stars = false};
  static const Mode online{
      .kind = Online,
      .research = false,
      .maxMana = 100,
      .startMana = 50,
      .sun = 10,
      .smallSun = 5,
      .baseHp = 5000,
      .entryColumn = 16,
      .superSoldierChance = profile::ItemConst::CANCEL_4_SUPER_SOLDIER_RATIO_PVP,
      .troopsByResearch = false,
      .hasLevelEnemies = false,
      .stars = false,
      .sendsTroopsEachSecond = true,
      .hasWishPenalty = false,
      .seconds = 360};
  // Copies `online`, which must therefore be declared first. A change there, such as to `baseHp`,
  // also applies here; only the three fields below differ.
  static const Mode robot = [] {
    Mode mode = online;
    mode.kind = Robot;
    mode.sendsTroopsEachSecond = false;
    mode.seconds = 300;
    return mode;
  }();
  switch (kind) {
    case Online:
      return online;
    case Challenge:
      return challenge;
    case Robot:
      return robot;
    default:
      return campaign;
  }
}

}  // namespace arena
