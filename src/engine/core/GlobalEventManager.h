#pragma once
// The global event bus. Delivery is inside the call, in order of registration.
#include <type_traits>

#include "base/Handler.h"
#include "engine/core/Event.h"
#include "engine/core/Registry.h"

namespace core {

class GlobalEventManager {
 public:
  // One handler for each owner and event: a second one is refused with a line in the log.
  template <class... Told>
  static void add(
      const base::Object* owner, Event<Told...> event, std::type_identity_t<base::Handler<Told...>> handler) {
    constexpr bool kOneEach = true;
    if (!listeners<Told...>().add(event.name, owner, std::move(handler), kOneEach))
      base::log("an owner listens twice to {}", event.name);
  }
  template <class... Told>
  static void remove(const base::Object* owner, Event<Told...> event) {
    listeners<Told...>().remove(event.name, owner);
  }
  template <class... Told>
  static void dispatchEvent(Event<Told...> event, std::type_identity_t<Told>... told) {
    listeners<Told...>().send(event.name, told...);
  }

 private:
  template <class... Told>
  static Registry<std::string_view, Told...>& listeners() {
    static Registry<std::string_view, Told...> registry;
    return registry;
  }
};

// What reaches every registry that knows owners.
class MasterEventManager {
 public:
  static void clearHeap(const base::Object* owner);  // each view calls it when it goes
  static void clearAll();                            // at the end of the program
};

}  // namespace core
