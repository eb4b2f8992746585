#pragma once
// Disables input on the stage from `InputHold::take` to `release`. With several holds, input stays disabled until the
// last one is released.
#include <memory>

namespace forms {

class InputHold {
 public:
  InputHold() = default;  // holds nothing
  static InputHold take() { return InputHold(std::make_shared<Token>()); }
  // Ends the hold for all copies. Without this call, it ends when the last copy is destroyed.
  void release() const {
    if (token_) token_->end();
  }

 private:
  struct Token {
    Token() { change(+1); }
    ~Token() { end(); }
    void end() {
      if (held) change(-1);
      held = false;
    }
    bool held = true;
  };
  explicit InputHold(std::shared_ptr<Token> token) : token_(std::move(token)) {}
  static void change(int by);
  std::shared_ptr<Token> token_;
};

// Call this when a tap brings something else under the finger, so that the second tap of a double tap doesn't press it.
// Players can tap elsewhere immediately. For a switch, which the second tap would only turn back, set its
// `ignoresSecondTaps` instead.
void ignoreDoubleTap();

}  // namespace forms
