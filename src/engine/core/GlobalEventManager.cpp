#include "engine/core/GlobalEventManager.h"

#include "base/Log.h"
#include "engine/core/Registry.h"

namespace core {
namespace {
Registry<std::string, const base::Value&>& bus() {
  static Registry<std::string, const base::Value&> registry;
  return registry;
}
}  // namespace

void GlobalEventManager::add(
    const base::Object* owner, const std::string& name, base::Handler<const base::Value&> handler) {
  constexpr bool kOneEach = true;
  if (!bus().add(name, owner, std::move(handler), kOneEach)) base::log("an owner listens twice to {}", name);
}

void GlobalEventManager::remove(const base::Object* owner, const std::string& name) { bus().remove(name, owner); }

void GlobalEventManager::dispatchEvent(const std::string& name, const base::Value& payload) {
  bus().send(name, payload);
}

void MasterEventManager::clearHeap(const base::Object* owner) {
  for (OwnerRegistry* registry : OwnerRegistry::all()) registry->clearHeap(owner);
}

void MasterEventManager::clearAll() {
  for (OwnerRegistry* registry : OwnerRegistry::all()) registry->clearAll();
}

}  // namespace core
