#pragma once
// Questions with yes and no, or a notice with yes alone. One at a time; the others wait in a queue.
#include <functional>
#include <string>

#include "base/Handler.h"

namespace forms {

class FormConfirm {
 public:
  enum class Type { Any, SignedOut, NotSaved, SkipLesson, LineLost, PackUnknown };

  struct Options {
    std::function<void()> yes = {}, no = {};  // the back key answers "no", even if the box has no such button
    Type type = Type::Any;                    // a second box of any other type is dropped while the first is there
    bool needBtnCancel = true;
    bool loses = false;  // "yes" can't be undone
    std::string font = {};
    double fontSize = 36;
  };
  static void show(const std::string& text, Options options);
  static void show(const std::string& text) { show(text, Options()); }
  static void removeAllForm();  // closes all boxes without calling back
  static int curConfirmNum();
  static base::Signal<>& changed();  // sent when the first box has opened, and when the last has closed
  // The box hears the back key again, after a form that opened below it has taken the key.
  static void takeBackKey();
};

}  // namespace forms
