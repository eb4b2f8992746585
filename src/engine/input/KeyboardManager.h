#pragma once
// Calls handlers for keys. Several screens can have a handler for the same key; only the one added last is called.
#include "base/Handler.h"
#include "platform/input/Keys.h"

namespace input {

class KeyboardManager {
 public:
  static void init();  // call it once, when the program starts
  static void regFuncSoft(const base::Object* owner, int key, base::Handler<const platform::KeyEvent&> handler);
  // Registers a handler for the keys that go back: Escape or the device's back key, and backspace.
  static void regKeyBackFuncSoft(const base::Object* owner, base::Handler<const platform::KeyEvent&> handler);
  static void removeKeyBackFuncSoft(const base::Handler<const platform::KeyEvent&>& handler);
  static void mouseLeave();  // forgets which keys are held, since their release may go to another window
};

}  // namespace input
