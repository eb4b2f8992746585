#pragma once
#include "platform/display/DisplayObject.h"

namespace common {

// The decorated panel below a list, 689 x 176. Its form lays the texts over it.
class DescriptionBoard : public platform::Container {
 public:
  void onCreate() override;
};

}  // namespace common
