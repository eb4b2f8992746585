/*
 * Passes each removal on to the registries that `OwnerRegistry::all` lists, whatever kind of
 * handler they hold.
 */
#include "engine/core/GlobalEventManager.h"

namespace core {

void MasterEventManager::clearHeap(const base::Object* owner) {
  for (OwnerRegistry* registry : OwnerRegistry::all()) registry->clearHeap(owner);
}

void MasterEventManager::clearAll() {
  for (OwnerRegistry* registry : OwnerRegistry::all()) registry->clearAll();
}

}  // namespace core
