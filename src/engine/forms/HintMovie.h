#pragma once
// Draws attention to a rectangle: three frames shrink onto it, one after another, and disappear. This repeats until the
// view is removed.
#include "engine/forms/View.h"
#include "platform/display/Shape.h"

namespace forms {

class HintMovie : public View {
 public:
  struct Gradient {
    std::uint32_t inner = 0xF39800, outer = 0xFFF100;  // colors next to the rectangle, and farthest from it
    double outerAlpha = 0, alpha = 0.8;                // farthest from the rectangle, and next to it
  };
  struct Options {
    double shrink = 0.5;              // seconds in which a frame shrinks
    int interval = 100, pause = 100;  // ms between two frames; shortest pause before the next three
    double thickness = 10;
    Gradient gradient = {};
  };
  HintMovie(base::Point center, double width, double height, Options options);
  HintMovie(base::Point center, double width, double height) : HintMovie(center, width, height, Options()) {}
  void onCreate() override;

 private:
  void blink();
  void start(platform::Shape& frame);

  double frameWidth_, frameHeight_;
  Options options_;
  base::Ref<platform::Shape> frames_[3];
  std::size_t next_ = 0;
};

}  // namespace forms
