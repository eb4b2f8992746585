#pragma once
// Effects that the board asks the views to show. The views choose image, layer and sound for each.
#include "base/Geometry.h"
#include "engine/core/Event.h"
#include "rules/board/GemCoord.h"

namespace board {

struct GemEffect {
  enum What {
    Swaps,          // gems at `cell` and `target` swap; `strong`: they swap back
    SpecialBorn,    // a special gem is created at `cell`, or a star appears there
    LTypeExplodes,  // a bomb explodes at `cell`; `strong`: 5 x 5 cells instead of 3 x 3
    Lightning,      // from a rainbow flower at `cell` to the gem at `target`
    // The striped gem at `cell` fires. `kind`: key of its image, which shows the direction. `strong`: it fires along
    // its row and its column, and the board sends one effect for each.
    StripeFires,
    // A word of praise at `cell`. `kind`: 0 for 3 combos, 1 for 5, 2 for 8, and 3 for a magic or an item.
    Praise,
    GhostRises,  // a ghost rises at `point` from a removed affliction
    // The image of a soldier appears at `point` and flies to the player's base. `kind`: number of the image; `strong`:
    // with rays of light; `leavesTrail`: it leaves a trail.
    TroopAppears,
    MagicOfStripes,    // two striped gems were swapped at `point`
    MagicOfColorfuls,  // two rainbow flowers were swapped at `point`
    // Moves fly from `point` to the counter of moves, which rises by up to `kind` after `kMoveFlight`.
    MovesGained,
    Shuffle,        // announces that no move is left; the board is shuffled after `kShuffle`
    OnlyPairsLeft,  // no match is possible, only swaps of special gems
    NoMovesLeft,    // a swap was undone because the level's moves are used up
    HazardAppears,  // a hazard appears at `cell`
    // The next three: a back board of this kind has expired, and removes the gem at `cell`.
    GoldPlateExpires,
    WardrobeExpires,
    NightcapExpires,
  };
  static constexpr int kMoveFlight = 500, kShuffle = 750;  // ms on the battle's clock

  What what;
  Cell cell, target;
  base::Point point;
  int kind = 0;
  bool strong = false, leavesTrail = false;
};

inline constexpr core::Event<const GemEffect&> SYNC_GEM_EFFECT_VIEW_ADDED{"syncgemeffectviewadded"};

}  // namespace board
