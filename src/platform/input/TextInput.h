#pragma once
// A single line that the player types into, on the native overlay. Limits bind typing and pasting, not `setText`.
#include "platform/display/DisplayObject.h"

namespace platform {

class TextInput : public Container {
 public:
  struct Options {
    double width = 300, height = 40, size = 36;
    std::string characters = {};  // such as "0-9a-zA-Z"; empty: any
    int limit = 0;                // characters; 0: none
    bool masked = false;
  };
  explicit TextInput(Options options);
  const std::string& text() const { return text_; }
  void setText(std::string text);
  void focus();
  void blur();
  bool focused() const;
  base::Signal<>& firstClicked() { return firstClicked_; }

  // The window's typing, or a play's.
  static void type(std::string_view utf8);
  static bool takesKey(int code);  // true when a focused input uses it

 private:
  Options options_;
  std::string text_;
  base::Signal<> firstClicked_;
};

}  // namespace platform
