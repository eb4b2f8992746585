#pragma once
// The stage's input as something that several may hold off at once: it comes back when the last one lets go.
#include <utility>

namespace forms {

class InputHold {
 public:
  InputHold() = default;
  static InputHold take() {
    InputHold hold;
    hold.holding_ = true;
    change(+1);
    return hold;
  }
  InputHold(InputHold&& other) noexcept : holding_(std::exchange(other.holding_, false)) {}
  InputHold& operator=(InputHold other) noexcept {
    std::swap(holding_, other.holding_);
    return *this;
  }
  ~InputHold() { release(); }
  void release() {
    if (std::exchange(holding_, false)) change(-1);
  }

 private:
  static void change(int by);
  bool holding_ = false;
};

}  // namespace forms
