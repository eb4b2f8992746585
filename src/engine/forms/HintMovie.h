#pragma once
// A blinking frame that leads the eye to a place: three frames, one after another, shrink onto a rectangle
// and vanish.
#include "engine/forms/View.h"
#include "platform/display/Shape.h"

namespace forms {

class HintMovie : public View {
 public:
  struct Options {
    double shrink = 0.5;              // how long one frame shrinks, in s
    int interval = 100, pause = 100;  // ms, between two frames; before the next three
    double thickness = 10;
    std::uint32_t inner = 0xF39800, outer = 0xFFF100;  // from the rectangle outwards
    double alpha = 0.8;
  };
  HintMovie(base::Point centre, double width, double height, Options options);
  HintMovie(base::Point centre, double width, double height) : HintMovie(centre, width, height, Options()) {}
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
