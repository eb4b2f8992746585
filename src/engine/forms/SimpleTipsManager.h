#pragma once
// Tooltips: a title and a text above an object, while the mouse hovers over it or a finger lies on it. One at
// a time.
#include <string>

#include "platform/display/TextField.h"

namespace forms {

class SimpleTipsManager {
 public:
  // Held weakly: a disposed object is forgotten.
  static void registerDisplayObjTips(
      platform::DisplayObject* target, const std::string& title, const std::string& content, int tipsWidth = -1,
      int tipsHeight = -1, platform::Align tipsHAlign = platform::Align::Center, const std::string& fontName = "");
  static void unregisterDisplayObjTips(platform::DisplayObject* target);  // its open tooltip closes
  static void clear();
};

}  // namespace forms
