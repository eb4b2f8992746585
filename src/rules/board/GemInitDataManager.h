#pragma once
// Chooses the gems for the start of a level, and rearranges them when no move is left. If possible, the result has no
// match yet, but at least one possible move.
#include "base/Random.h"
#include "rules/board/ModelGem.h"
#include "rules/board/Patterns.h"
#include "rules/tables/DataLanxScene.h"

namespace board {

struct GemInitDataManager {
  // Returns the types for the opening board: those that the level prescribes, and random colors in the other cells.
  static Types getStageInitGemDataMap(const std::vector<tables::OpeningCell>& fixed, base::Random& random);
  // Rearranges all gems so that the player has a move that doesn't swap a gem in `lockedCells`. If no suitable order is
  // found, plain gems also get new colors.
  static void shuffle(std::span<Gem> gems, const Patterns::Locks& lockedCells, base::Random& random);
};

}  // namespace board
