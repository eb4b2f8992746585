#pragma once
// The game's own tree, and where it lies in the window.
#include <functional>

#include "base/Geometry.h"
#include "base/Handler.h"

namespace platform {

class DisplayObject;

class DisplayPlatform {
 public:
  // Returns at once; the graphics context comes later, and only then `makeRoot` is called, put on the stage and told.
  static void create(std::function<base::Ref<DisplayObject>()> makeRoot, const base::Rect& viewPort);
  static void destroy();
  static base::Signal<>& contextCreated();  // for every context, also after a loss
  static base::Signal<>& rootCreated();
  static DisplayObject* root();

  static void start();  // frames, animation clock, drawing; nothing advances before
  static void stop();
  static bool running();
  static void setRootVisible(bool visible);
  static void setViewPort(const base::Rect& viewPort);
  static const base::Rect& viewPort();
  // Where the stage lies in a window: smaller factor, centred.
  static base::Rect fit(double width, double height, bool wholePixels = false);
};

}  // namespace platform
