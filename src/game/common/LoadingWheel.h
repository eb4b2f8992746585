#pragma once
#include "engine/forms/View.h"

namespace common {

// A spinning wheel around its origin, for a place where something is loading. It appears only if the loading takes more
// than a moment, and doesn't block input.
class LoadingWheel : public forms::View {
 public:
  void onCreate() override;
};

}  // namespace common
