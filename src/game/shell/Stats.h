#pragma once
// Shows developers the frame rate and the memory used, in a corner of the screen.
#include "engine/forms/View.h"
#include "platform/display/Image.h"
#include "platform/display/TextField.h"

namespace shell {

class Stats : public forms::View {
 public:
  void onCreate() override;

 private:
  void frame();
  base::Ref<platform::TextField> text_;
  double since_ = 0;  // start of the current measurement, in ms
  int frames_ = 0;
};

}  // namespace shell
