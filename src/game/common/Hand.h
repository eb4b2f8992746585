#pragma once
// Shows new players the next step, on screens that need no whole lesson.
#include "engine/forms/View.h"

namespace common {

// A hand that points at the button to tap next.
class Hand : public forms::View {
 public:
  void onCreate() override;
};

}  // namespace common
