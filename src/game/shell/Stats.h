#pragma once
// For developers: frames a second and memory, in the corner of the screen.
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
  double since_ = 0;  // ms
  int frames_ = 0;
};

}  // namespace shell
