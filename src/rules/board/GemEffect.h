#pragma once
// What is seen and heard on the board besides its gems. Views have a picture, a layer and a sound for each.
#include "base/Geometry.h"
#include "engine/core/Event.h"
#include "rules/board/GemCoord.h"

namespace board {

struct GemEffect {
  enum What {
    Swaps,             // the gems at `cell` and `target`; strong: back again, since nothing matched
    SpecialBorn,       // sparkle at `cell`
    LTypeExplodes,     // at `cell`; strong: 5 x 5
    Lightning,         // of a colourful gem, from `cell` to `target`
    StripeFires,       // at `cell`; kind: the stripe's key; a strong one is told twice, upright and sideways
    Amazing,           // word of praise at `cell`; kind: 0 to 2 for 3, 5 and 8 combos, 3 for a magic or item
    DeadGhost,         // of a mirage, at `point`
    TroopAppears,      // grows at `point` and flies to the base; kind: the unit's picture; strong: with light; shadow
    MagicOfStripes,    // two of them, at `point`
    MagicOfColorfuls,  // the same
    MovesComeBack,     // flies from `point` to the moves, which grow by `kind` after kMoveFlight
    Shuffle,           // the word; the gems change places after kShuffle
    NoMovesLeft,       // a swap was taken back for it
    Fog,               // a hazard lands at `cell`
    GoldPlateEats,
    WardrobeEats,
    NightcapEats,  // a timed back board takes the gem at `cell`
  };
  static constexpr int kMoveFlight = 500, kShuffle = 750;  // ms of the battle

  What what;
  Cell cell, target;
  base::Point point;
  int kind = 0;
  bool strong = false, shadow = false;
};

inline constexpr core::Event<const GemEffect&> SYNC_GEM_EFFECT_VIEW_ADDED{"syncgemeffectviewadded"};

}  // namespace board
