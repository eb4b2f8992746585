#pragma once
// The busy cover: half dark at once, a turning wheel and a text after a while. Touches stop at it.
#include <string>

namespace forms {

class LoadingAction {
 public:
  static void addLoadingEffect(
      int delayTime = 500,
      const std::string& text = "");  // one cover; a second call changes nothing
  static void removeLoadingEffect();
  static bool isUp();
};

}  // namespace forms
