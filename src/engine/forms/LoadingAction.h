#pragma once
// Shows that the game is busy. `start` disables input, holds back further popups and dims the screen; after `delayTime`
// ms, a turning wheel and the text appear. Code that waits for something keeps a `LoadingAction`; the game reacts again
// when the last one ends.
#include <memory>
#include <string>

namespace forms {

class LoadingAction {
 public:
  LoadingAction() = default;  // an object without effect; use `start`
  static LoadingAction start(int delayTime = 500, const std::string& text = "");
  void end() const;  // ends it for all copies; without this call, it ends with the last copy
  static bool isUp();

 private:
  struct Wait;
  std::shared_ptr<Wait> wait_;
};

}  // namespace forms
