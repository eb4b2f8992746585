#pragma once
#include <functional>
#include <string_view>

#include "base/Handler.h"

namespace platform {

struct KeyEvent {
  int code = 0;
  bool ctrl = false, shift = false, alt = false;
  // A listener sets this to stop what the system would do with the pressed key.
  mutable bool defaultPrevented = false;
};

namespace key {
// Letters have their upper-case code.
constexpr int kBack = 16777238, kBackspace = 8, kTab = 9, kEnter = 13, kSpace = 32;
}  // namespace key

// Covers and masks do not stop keys.
class Keys {
 public:
  static base::Signal<const KeyEvent&>& down();  // but for those that a focused text input has taken
  static base::Signal<const KeyEvent&>& up();
  static base::Signal<>& left();  // from now on they go to another window
  // For text inputs, in UTF-8. An input method, as for Korean and Chinese, tells all that it is putting together at
  // each change, and "" at the end. What it hands over is typed.
  static base::Signal<std::string_view>& typed();
  static base::Signal<std::string_view>& composed();

  // Called by the window for real keys, and by plays for scripted ones.
  static void press(const KeyEvent& event);
  static void release(int code);
  // While a text input has the focus: true for keys that it uses itself.
  static void setTaker(std::function<bool(const KeyEvent&)> taker);
};

}  // namespace platform
