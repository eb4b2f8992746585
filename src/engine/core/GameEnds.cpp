#include "engine/core/GameEnds.h"

#include <algorithm>

#include "engine/core/GlobalEventManager.h"

namespace core {

static std::vector<void (*)()> ends;

void atGameEnd(void (*end)()) {
  if (std::find(ends.begin(), ends.end(), end) == ends.end()) ends.push_back(end);
}

void endGame() {
  gameEnds().send();
  gameEnds().clear();
  while (!ends.empty()) {
    auto end = ends.back();
    ends.pop_back();
    end();
  }
  MasterEventManager::clearAll();
}

}  // namespace core
