#pragma once
// Messages that rise and fade: the newest in the middle of the screen, older ones above it.
#include <string>
#include <vector>

#include "platform/display/DisplayObject.h"

namespace forms {

class RaiseTipsManager {
 public:
  static const std::string& addRaiseTips(const std::string& text);
  static void refuse(const std::string& text);  // who insists sees it once at a time
  static void clear();
  static void makeWay(bool low);  // they lie at the bottom while something to read is in the middle
  // The layer that they lie on; the stage while there is none.
  static void setLayer(base::Ref<platform::Container> layer);
};

}  // namespace forms
