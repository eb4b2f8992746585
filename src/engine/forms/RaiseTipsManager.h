#pragma once
// Messages that rise and fade: the newest in the middle of the screen, older ones above it.
#include <string>
#include <vector>

#include "platform/display/DisplayObject.h"

namespace forms {

class RaiseTipsManager {
 public:
  static const std::string& addRaiseTips(const std::string& text);
  // Tells the player why something can't be done; the same text is shown once at a time, however often he tries.
  static void refuse(const std::string& text);
  static void clear();
  // True: moves the messages to the bottom of the screen, while there is something to read in the middle.
  static void makeWay(bool low);
  // The layer that the messages lie on; without one they lie on the stage.
  static void setLayer(base::Ref<platform::Container> layer);
};

}  // namespace forms
