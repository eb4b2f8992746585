#pragma once
// Deals the board: at the start, and anew when no move is left. A deal has no line and offers a move.
#include "base/Random.h"
#include "rules/board/ModelGem.h"
#include "rules/board/Patterns.h"
#include "rules/tables/DataLanxScene.h"

namespace board {

struct GemInitDataManager {
  // What the level fixes, and colours by chance.
  static Types getStageInitGemDataMap(const std::vector<tables::OpeningCell>& fixed, base::Random& random);
  // The same gems in a new order, over cells of which some hold fast. When there is hardly one that will do, plain gems
  // change their colours.
  static void shuffle(std::span<Gem> gems, const Patterns::Locks& cells, base::Random& random);
};

}  // namespace board
