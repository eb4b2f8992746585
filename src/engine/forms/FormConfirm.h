#pragma once
// Questions with yes and no, or a notice with yes alone. One at a time; the others wait in a queue.
#include <functional>
#include <string>

#include "base/Handler.h"

namespace forms {

class FormConfirm {
 public:
  static constexpr int HEART_BEAT_FAILED_CONFIRM_TYPE = 1, SAVE_DATA_FAILED_CONFIRM_TYPE = 2, kUntyped = -1;

  struct Options {
    std::function<void()> yes = {}, no = {};  // the back key is "no", also without that button
    int type = kUntyped;                      // a second box of a type is dropped while the first is there
    bool needBtnCancel = true;
    std::string font = {};
    double fontSize = 36;
  };
  static void show(const std::string& text, Options options);
  static void show(const std::string& text) { show(text, Options()); }
  static void removeAllForm();  // without any callback
  static int curConfirmNum();
  static base::Signal<>& changed();  // the first has come, or the last has gone
  static void takeBackKey();         // again, after whatever opened below
};

}  // namespace forms
