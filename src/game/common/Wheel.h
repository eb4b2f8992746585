#pragma once
#include "engine/forms/View.h"

namespace common {

// Turns about its origin while something is fetched there, once that has taken a moment. Nobody has to wait for it.
class Wheel : public forms::View {
 public:
  void onCreate() override;
};

}  // namespace common
