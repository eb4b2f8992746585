/*
 * Turns the platform's key events into at most one handler call per press. A press enters
 * `heldKeys` and then goes to the newest handler for its code; a release or the loss of focus
 * takes it out again, which lets the next press through. No events arrive here until `init` has
 * connected these listeners.
 */
#include "engine/input/KeyboardManager.h"

#include <set>

#include "base/Log.h"
#include "engine/core/Registry.h"

namespace input {
namespace {

using platform::KeyEvent, platform::Keys;
namespace key = platform::key;

core::Registry<int, const KeyEvent&>& handlers() {
  static core::Registry<int, const KeyEvent&> registry;
  return registry;
}
std::set<int> heldKeys;

void down(const KeyEvent& event) {
  if (!heldKeys.insert(event.code).second) return;  // ignore repetitions while a key is held
  base::guarded("key", [&] { handlers().sendNewest(event.code, event); });
  // Applies after the handler has run, and even if there is none. Backspace isn't changed here.
  if (event.code == key::kBack) event.defaultPrevented = true;
}

}  // namespace

void KeyboardManager::init() {
  Keys::down().add({base::Scope::program(), down});
  Keys::up().add({base::Scope::program(), [](const KeyEvent& event) { heldKeys.erase(event.code); }});
  Keys::focusLost().add({base::Scope::program(), mouseLeave});
}

void KeyboardManager::regFuncSoft(const base::Object* owner, int key, base::Handler<const KeyEvent&> handler) {
  handlers().add(key, owner, std::move(handler));
}

void KeyboardManager::regKeyBackFuncSoft(const base::Object* owner, base::Handler<const KeyEvent&> handler) {
  for (int code : {key::kBack, key::kBackspace}) regFuncSoft(owner, code, handler);
}

void KeyboardManager::removeKeyBackFuncSoft(const base::Handler<const KeyEvent&>& handler) {
  for (int code : {key::kBack, key::kBackspace}) handlers().removeHandler(code, handler);
}

void KeyboardManager::mouseLeave() { heldKeys.clear(); }

}  // namespace input
