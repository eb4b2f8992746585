#pragma once
// Each key has a stack of handlers, one for each screen that listens to it. Only the newest one runs.
#include "base/Handler.h"
#include "platform/input/Keys.h"

namespace input {

class KeyboardManager {
 public:
  static void init();  // listens to the window's keys
  static void regFuncSoft(const base::Object* owner, int key, base::Handler<const platform::KeyEvent&> handler);
  // The device's back key and backspace together.
  static void regKeyBackFuncSoft(const base::Object* owner, base::Handler<const platform::KeyEvent&> handler);
  static void removeKeyBackFuncSoft(const base::Handler<const platform::KeyEvent&>& handler);
  static void mouseLeave();  // forgets held keys: their release may have been lost
};

}  // namespace input
