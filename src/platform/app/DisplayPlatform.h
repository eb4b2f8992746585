#pragma once
// The display tree of the game, and the rectangle of the window that shows it (the view port).
#include <functional>

#include "base/Geometry.h"
#include "base/Handler.h"

namespace platform {

class DisplayObject;

class DisplayPlatform {
 public:
  // Returns immediately. Soon afterwards, a timer calls `makeRoot`, puts the new object on the stage, and sends
  // `rootCreated`.
  static void create(std::function<base::Ref<DisplayObject>()> makeRoot, const base::Rect& viewPort);
  static void destroy();
  static base::Signal<>& contextCreated();  // sent for each new graphics context, also after the old one was lost
  static base::Signal<>& rootCreated();
  static DisplayObject* root();

  static void start();  // begins to draw the game and to run its animations
  static void stop();
  static bool running();
  static void setRootVisible(bool visible);
  static void setViewPort(const base::Rect& viewPort);
  static const base::Rect& viewPort();
  // The view port for a window of this size: as large as possible, centered, with the stage's proportions.
  static base::Rect fit(double width, double height, bool wholePixels = false);
};

}  // namespace platform
