#include "rules/board/CombosManager.h"

#include "rules/board/GemMapData.h"

namespace board {

void CombosManager::change(int count) {
  combos_ = count;
  board_.gemToLanx.combosChanged(count);
  board_.arena.combosChanged(count);
  board_.arena.tell(SYNC_COMBOS_VIEW_CHANGED, count);
}

}  // namespace board
