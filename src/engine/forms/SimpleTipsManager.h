#pragma once
// Tooltips: a title and a text above an object, shown while the mouse is over it or a finger touches it. Only one is
// open at a time.
#include <string>

#include "platform/display/TextField.h"

namespace forms {

class SimpleTipsManager {
 public:
  // Doesn't keep `target` alive: the tooltip is removed together with it.
  static void registerDisplayObjTips(
      platform::DisplayObject* target, const std::string& title, const std::string& content, int tipsWidth = -1,
      int tipsHeight = -1, platform::Align tipsHAlign = platform::Align::Center, const std::string& fontName = "");
  static void unregisterDisplayObjTips(platform::DisplayObject* target);  // also closes its tooltip
  static void clear();
};

}  // namespace forms
