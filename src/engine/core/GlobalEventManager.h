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
  template <class... Args>
  static void add(
      const base::Object* owner, Event<Args...> event, std::type_identity_t<base::Handler<Args...>> handler) {
    constexpr bool kOneEach = true;
    if (!listeners<Args...>().add(event.name, owner, std::move(handler), kOneEach))
      base::log("an owner listens twice to {}", event.name);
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

// What reaches every registry that knows owners.
class MasterEventManager {
 public:
  static void clearHeap(const base::Object* owner);  // each view calls it when it goes
  static void clearAll();                            // at the end of the program
};

}  // namespace core
