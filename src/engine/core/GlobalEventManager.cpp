#include "engine/core/GlobalEventManager.h"

#include "base/Log.h"
#include "engine/core/Registry.h"

namespace core {
namespace {
Registry<std::string_view, const base::Value&>& bus() {
  static Registry<std::string_view, const base::Value&> registry;
  return registry;
}
}  // namespace

void GlobalEventManager::add(const base::Object* owner, Event event, base::Handler<const base::Value&> handler) {
  constexpr bool kOneEach = true;
  if (!bus().add(event.name, owner, std::move(handler), kOneEach))
    base::log("an owner listens twice to {}", event.name);
}

void GlobalEventManager::remove(const base::Object* owner, Event event) { bus().remove(event.name, owner); }

void GlobalEventManager::dispatchEvent(Event event, const base::Value& payload) { bus().send(event.name, payload); }

void MasterEventManager::clearHeap(const base::Object* owner) {
  for (OwnerRegistry* registry : OwnerRegistry::all()) registry->clearHeap(owner);
}

void MasterEventManager::clearAll() {
  for (OwnerRegistry* registry : OwnerRegistry::all()) registry->clearAll();
}

}  // namespace core
