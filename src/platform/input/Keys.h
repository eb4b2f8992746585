#pragma once
#include "base/Handler.h"

namespace platform {

struct KeyEvent {
  int code = 0;
  bool ctrl = false, shift = false, alt = false;
  mutable bool defaultPrevented = false;  // of a key-down
};

namespace key {
constexpr int kBack = 16777238, kBackspace = 8, kEnter = 13, kSpace = 32;  // letters and digits: their upper-case code
}

// Keys that no focused text input has taken. Covers and masks do not stop them.
class Keys {
 public:
  static base::Signal<const KeyEvent&>& down();
  static base::Signal<const KeyEvent&>& up();
  static void press(int code, bool ctrl = false, bool shift = false, bool alt = false);  // as if typed
  static void release(int code);
};

}  // namespace platform
