/*
 * Runs the registered cleanups when the game ends, then clears the handler registries.
 */
#include "engine/core/GameEnds.h"

#include <algorithm>

#include "engine/core/GlobalEventManager.h"

namespace core {

static std::vector<void (*)()> cleanups;

void atGameEnd(void (*end)()) {
  if (std::find(cleanups.begin(), cleanups.end(), end) == cleanups.end()) cleanups.push_back(end);
}

void endGame() {
  gameEnds().send();
  gameEnds().clear();
  // A cleanup may register another one while it runs; the loop then runs that too.
  while (!cleanups.empty()) {
    auto end = cleanups.back();
    cleanups.pop_back();
    end();
  }
  MasterEventManager::clearAll();
}

}  // namespace core
