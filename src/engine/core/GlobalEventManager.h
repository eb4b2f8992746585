#pragma once
// The global event bus. `dispatchEvent` calls the handlers of an event directly, in the order in which they were added.
#include <type_traits>

#include "base/Handler.h"
#include "engine/core/Event.h"
#include "engine/core/Registry.h"

namespace core {

class GlobalEventManager {
 public:
  // Each owner can have one handler per event. A second one is ignored, with a message in the log.
  template <class... Args>
  static void add(
      const base::Object* owner, Event<Args...> event, std::type_identity_t<base::Handler<Args...>> handler) {
    constexpr bool kOnePerOwner = true;
    if (!listeners<Args...>().add(event.name, owner, std::move(handler), kOnePerOwner))
      base::log("a second handler for {} was ignored: its owner already has one", event.name);
  }
  template <class... Args>
  static void remove(const base::Object* owner, Event<Args...> event) {
    listeners<Args...>().remove(event.name, owner);
  }
  template <class... Args>
  static void dispatchEvent(Event<Args...> event, std::type_identity_t<Args>... args) {
    listeners<Args...>().send(event.name, args...);
  }

 private:
  template <class... Args>
  static Registry<std::string_view, Args...>& listeners() {
    static Registry<std::string_view, Args...> registry;
    return registry;
  }
};

// Removes handlers from all registries: events, frame callbacks, keys and buttons.
class MasterEventManager {
 public:
  static void clearHeap(const base::Object* owner);  // called by each view when it is disposed
  static void clearAll();                            // called at the end of the game
};

}  // namespace core
