#pragma once
// The curtain that hides a change of scenes. Once its image is loaded, it slides over the stage, stays until the next
// scene is ready, and slides off the stage.
#include <functional>

#include "platform/display/DisplayObject.h"

namespace forms {

class SceneTransForm {
 public:
  struct Options {
    std::function<void()> covered = {};  // called when the curtain has covered the stage for `delay` ms
    double delay = 100;
    bool tips = true;
    int image = 0;  // which of the two images is shown: 0 or 1
  };
  static bool show(Options options);  // returns false and does nothing if there is already a curtain
  // Removes the curtain, but not before it has covered the stage for a second. Then calls `hidden`. If there is no
  // curtain, `hidden` is called immediately.
  static void hide(std::function<void()> hidden = {});
  static void hideTips();                           // removes the tip from the current curtain
  static const platform::DisplayObject* current();  // null if there is no curtain
  static bool isUp() { return current(); }
  static void clear();
};

}  // namespace forms
