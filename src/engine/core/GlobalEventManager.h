#pragma once
// The global event bus: declared events, with one payload or none, delivered inside the call in order of registration.
#include "base/Handler.h"
#include "base/Value.h"
#include "engine/core/Event.h"

namespace core {

class GlobalEventManager {
 public:
  // One handler for each owner and event: a second one is refused with a line in the log.
  static void add(const base::Object* owner, Event event, base::Handler<const base::Value&> handler);
  static void remove(const base::Object* owner, Event event);
  static void dispatchEvent(Event event, const base::Value& payload = {});
};

// What reaches every registry that knows owners.
class MasterEventManager {
 public:
  static void clearHeap(const base::Object* owner);  // the last line of every screen's `clear`
  static void clearAll();                            // at the end of the program
};

}  // namespace core
