#pragma once
// An input field for one line of text, used on `NativeStage::overlay`. The options `characters` and `limit` apply to
// typing and pasting, not to `setText`.
#include "platform/display/DisplayObject.h"

namespace platform {

struct KeyEvent;
class Quad;
class TextField;

class TextInput : public Container {
 public:
  struct Options {
    double width = 300, height = 40, size = 36;
    std::string characters = {};  // allowed characters, such as "0-9a-zA-Z"; empty: all that the system font has
    int limit = 0;                // maximum number of characters; 0: no limit
    bool masked = false;
    std::uint32_t color = 0x4A1F42;
  };
  explicit TextInput(Options options);
  ~TextInput() override;
  void onCreate() override;

  const std::string& text() const { return text_; }
  void setText(std::string text);
  // Sets a text that the player can keep. It disappears when they type their own, or press the input.
  void propose(std::string text);
  bool hasProposal() const { return hasProposal_; }

  // Only one input has the focus at a time. It gets the focus when it is pressed, and loses it when the player presses
  // elsewhere, or when it is hidden or removed from the stage. Tab moves the focus to the next input in the same
  // container, and Shift+Tab to the previous one.
  void focus();
  void blur();
  bool focused() const;
  static TextInput* last();  // the input that got the focus last; null if it no longer exists

  // Pixels per unit in which SDL measures windows. `App` sets it.
  inline static double pixelsPerUnit = 1;

 private:
  void handleAdded();
  void handleRemoved();
  void handlePress(const TouchEvent& event);  // handles presses anywhere on the stage
  void type(std::string_view utf8);
  void compose(std::string_view utf8);
  void keepComposed();
  // Appends text, in place of the text that is being composed or proposed. Returns the number of added characters.
  std::size_t add(std::string_view utf8);
  bool handleKey(const KeyEvent& event);  // false: the game gets the key, such as Enter or Back
  void moveFocus(bool back);
  void reportArea();
  void showCaret();

  Options options_;
  std::string text_;
  std::string composing_;           // text that an input method is composing
  std::size_t composedLength_ = 0;  // how many characters at the end of `text_` are from it
  base::Ref<TextField> letters_;
  base::Ref<Quad> caret_;
  double blinkStart_ = 0;  // when the caret began to blink, in ms
  bool hasProposal_ = false;
};

}  // namespace platform
