#pragma once
// Gives the shop, research and the challenge the same place for explanations.
#include "platform/display/DisplayObject.h"

namespace common {

// The decorated panel below a list, 689 x 176 pixels. The form that uses it adds the texts on top.
class DescriptionBoard : public platform::Container {
 public:
  void onCreate() override;
};

}  // namespace common
