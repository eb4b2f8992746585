#pragma once
// Message boxes: questions with "Yes" and "No", or notices with "OK". One is shown at a time; the others are queued.
#include <functional>
#include <string>

#include "base/Handler.h"

namespace forms {

class FormConfirm {
 public:
  enum class Type { Any, LoggedOut, NotSaved, SkipLesson, ConnectionLost, PackUnknown, GuestGame };

  struct Options {
    std::function<void()> yes = {}, no = {};  // `no` is also called for the back key, even without a "No" button
    Type type = Type::Any;                    // except for `Any`, a second box of the same type is ignored
    bool needBtnCancel = true;
    bool isIrreversible = false;  // "Yes" can't be undone, so its button is red
    std::string font = {};
    double fontSize = 36;
  };
  static void show(const std::string& text, Options options);
  static void show(const std::string& text) { show(text, Options()); }
  static bool isOpen(Type type);
  static void remove(Type type);  // closes the box of this type without calling back
  static void removeAllForm();    // closes all boxes without calling back; not called by the game today
  static int curConfirmNum();
  static base::Signal<>& changed();  // sent when the first box has opened, and when the last has closed
  // Lets the open box handle the back key again. Each form calls this after it has registered its own handler, since it
  // may open below the box.
  static void takeBackKey();
};

}  // namespace forms
