#pragma once
// The settings that differ between the kinds of battle: campaign, challenge, and versus play online or against a robot.
#include "rules/arena/Side.h"
#include "rules/profile/Codes.h"

namespace arena {

struct Mode {
  enum Kind { Campaign = 0, Online = 1, Challenge = 2, Robot = 3 };  // the numbers are in the usage log
  Kind kind = Campaign;

  // Whether the player's research has an effect in this mode. For `Powers::drawSpecialKind`, it has one in all modes.
  bool research = true;

  // Maximum mana (0: taken from the profile), mana at the start (0: half the maximum), and the mana that a sun and a
  // small sun give (0: depends on research).
  int maxMana = 0, startMana = 0, sun = 0, smallSun = 0;

  // Hit points of each base (0: taken from the level and the profile), and the column where the left side's units enter
  // the lane.
  int baseHp = 0, entryColumn = 40;

  // Chance, in 1/10,000, that a match of four, or a striped gem swapped with a bomb, sends a stronger soldier if the
  // player has the badge for its color.
  int superSoldierChance = profile::ItemConst::CANCEL_4_SUPER_SOLDIER_RATIO_NORMAL;

  // Whether research limits which soldiers matches of three can send. If not, only the number of combos does.
  bool troopsByResearch = true;

  bool hasLevelEnemies = true;  // whether the level's enemies come
  bool stars = true;            // whether stars can be won on the board
  // Soldiers are sent every second, instead of at the end of the turn.
  bool sendsTroopsEachSecond = false;
  bool hasWishPenalty = true;  // whether a failed wish has a penalty
  int seconds = 0;             // time limit of the battle; 0: that of the level or the challenge run

  bool isVersus() const { return kind == Online || kind == Robot; }
  static const Mode& of(Kind kind);
};

}  // namespace arena
