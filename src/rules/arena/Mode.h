#pragma once
// What tells the kinds of battle apart, a row for each. A class of its own only where behaviour differs.
#include "rules/arena/Side.h"
#include "rules/profile/Codes.h"

namespace arena {

struct Mode {
  enum Kind { Campaign, Online, Challenge, Robot } kind = Campaign;

  bool research = true;  // counts for units, magics, mana and base

  // Mana: at most, 0 asks the profile; at the start, 0 is half of that. What a sun and a small sun give; 0 asks
  // research.
  int manaMost = 0, manaAtStart = 0, sun = 0, smallSun = 0;

  // Bases: hit points, 0 asks level and profile; the column where the left side's soldiers enter.
  int baseHp = 0, entryColumn = 40;

  // Of 10,000: a four with a badge in stock brings a super soldier.
  int superSoldierChance = profile::ItemConst::CANCEL_4_SUPER_SOLDIER_RATIO_NORMAL;

  bool troopsByResearch = true;  // what threes send; else all kinds, as with the first level

  bool floods = true;  // the level's waves and random schedules
  bool stars = true;   // bottles to win
  // Troops leave for the match's room at once, not for the lane at the end of the turn.
  bool troopsEachSecond = false;
  bool wishesPunish = true;  // a failed wish costs something
  int seconds = 0;           // how long the whole battle lasts; 0 asks the level

  bool isVersus() const { return kind == Online || kind == Robot; }
  static const Mode& of(Kind kind);
};

}  // namespace arena
