#pragma once
#include "engine/forms/View.h"

namespace common {

// Points at what is to be pressed next.
class Hand : public forms::View {
 public:
  void onCreate() override;
};

}  // namespace common
