#pragma once
// Waiting: input is off, no further popup opens, and a busy cover lies over everything. It softly darkens what the
// player sees of the game, and shows a turning wheel and a text after a while. Whoever waits holds one; all of this
// ends with the last.
#include <memory>
#include <string>

namespace forms {

class LoadingAction {
 public:
  LoadingAction() = default;  // waits for nothing
  static LoadingAction start(int delayTime = 500, const std::string& text = "");
  void end() const;  // copies are one wait, which ends here, or with the last of them
  static bool isUp();

 private:
  struct Wait;
  std::shared_ptr<Wait> wait_;
};

}  // namespace forms
