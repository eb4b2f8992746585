#pragma once
// A single line that the player types into, on the native overlay. Limits bind typing and pasting, not
// `setText`.
#include "platform/display/DisplayObject.h"

namespace platform {

struct KeyEvent;
class Quad;
class TextField;

class TextInput : public Container {
 public:
  struct Options {
    double width = 300, height = 40, size = 36;
    std::string characters = {};  // such as "0-9a-zA-Z"; empty: all that can be drawn
    int limit = 0;                // characters; 0: none
    bool masked = false;
    std::uint32_t color = 0x4A1F42;
  };
  explicit TextInput(Options options);
  ~TextInput() override;
  void onCreate() override;

  const std::string& text() const { return text_; }
  void setText(std::string text);
  base::Signal<>& firstClicked() { return firstClicked_; }

  // One input at a time has the focus. It gets it by a press, and loses it by a press elsewhere, hidden, or
  // off the stage. Tab hands it on to the next one beside it, Shift and Tab to the one before.
  void focus();
  void blur();
  bool focused() const;
  static TextInput* last();  // the one that got it last, if it is still there

 private:
  void arrive();
  void leave();
  void press(const TouchEvent& event);  // hears presses anywhere on the stage
  void type(std::string_view utf8);
  void compose(std::string_view utf8);
  void keepComposed();
  void add(std::string_view utf8);  // in the place of what is composed
  bool use(const KeyEvent& event);  // false: the key is for others
  void handOn(bool back);
  void tellPlace();
  void showCaret();

  Options options_;
  std::string text_;
  std::string composing_;     // what an input method is putting together
  std::size_t composed_ = 0;  // how many letters of it the text ends with
  base::Ref<TextField> letters_;
  base::Ref<Quad> caret_;
  double changed_ = 0;  // when the text last changed, in ms
  bool clicked_ = false;
  base::Signal<> firstClicked_;
};

}  // namespace platform
