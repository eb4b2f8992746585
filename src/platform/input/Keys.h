#pragma once
// The keyboard: keys for shortcuts and the back key, and text for input fields.
#include <functional>
#include <string_view>

#include "base/Handler.h"

namespace platform {

struct KeyEvent {
  int code = 0;
  bool ctrl = false, shift = false, alt = false;
  // Set by a listener if the system shouldn't react to the key itself. Desktops don't react, so nothing reads it.
  mutable bool defaultPrevented = false;
};

namespace key {
// Codes of some keys without a letter. A letter key has the code of the capital letter.
constexpr int kBack = 16777238, kBackspace = 8, kTab = 9, kEnter = 13, kSpace = 32;
}  // namespace key

// Events of the keyboard. Objects that cover the screen block touches, but not these.
class Keys {
 public:
  static base::Signal<const KeyEvent&>& down();  // except keys that go to the focused text input
  static base::Signal<const KeyEvent&>& up();
  static base::Signal<>& focusLost();  // the window has lost the keyboard focus
  // Text for text inputs, in UTF-8. `typed` is sent for finished text. `composed` is sent while an input method, for
  // example for Korean or Chinese, composes text: at each change with the whole text so far, and with "" at the end.
  static base::Signal<std::string_view>& typed();
  static base::Signal<std::string_view>& composed();

  // Called by the window for real keys, and by scripts for simulated ones.
  static void press(const KeyEvent& event);
  static void release(int code);
  // Set while a text input has the focus. The function returns true for keys that `down` must not report.
  static void setTextInputHandler(std::function<bool(const KeyEvent&)> textInputHandler);
};

}  // namespace platform
