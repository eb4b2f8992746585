/*
 * Stores each new combo count, then passes it to `gemToLanx`, the arena and listeners.
 */
#include "rules/board/CombosManager.h"

#include "rules/board/GemMapData.h"

namespace board {

void CombosManager::change(int count) {
  combos_ = count;
  board_.gemToLanx.onCombosChanged(count);
  board_.arena.onCombosChanged(count);
  board_.arena.send(SYNC_COMBOS_VIEW_CHANGED, count);
}

}  // namespace board
