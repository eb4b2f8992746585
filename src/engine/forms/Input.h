#pragma once
// Switches the stage's input off for as long as anybody holds an `InputHold`. The input comes back when the last hold
// ends.
#include <memory>

namespace forms {

class InputHold {
 public:
  InputHold() = default;  // holds nothing
  static InputHold take() { return InputHold(std::make_shared<Token>()); }
  // Copies are one hold. It ends here, or with the last of them.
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

// Ignores input for 300 ms, so that the second tap of a double tap doesn't press what the first one brought under the
// finger.
void ignoreDoubleTap();

}  // namespace forms
