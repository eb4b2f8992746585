#pragma once
// The curtain between two scenes: it slides over the stage with a loading picture and a tip, waits until the next scene
// stands, and slides on.
#include <functional>
#include <string>

#include "platform/display/DisplayObject.h"

namespace forms {

class SceneTransForm {
 public:
  struct Options {
    std::function<void()> covered = {};  // called some ms after the curtain has covered the stage
    double delay = 100;
    bool tips = true;
    int image = 0;  // 0 the first loading picture, else the second
  };
  // Whether the player has met what a tip speaks of. The part of the game that knows sets this function.
  inline static std::function<bool(int tip)> isTipFor;
  static bool show(Options options);  // false, and nothing happens, while a curtain is up
  // Takes the curtain away once it has stayed long enough, then calls `hidden`. Without a curtain `hidden` is called at
  // once.
  static void hide(std::function<void()> hidden = {});
  static std::string nextTip();                     // one after another; empty when the player has met nothing yet
  static void hideTips();                           // hides the tip while the language changes
  static const platform::DisplayObject* present();  // null while no curtain is up
  static bool isUp() { return present(); }
  static void clear();
};

}  // namespace forms
