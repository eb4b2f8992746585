#pragma once
// For parts of a screen that come from the network, while the player can use the rest.
#include "engine/forms/View.h"

namespace common {

// A spinning wheel that shows where something is loading. It is drawn around its origin. It appears only if the loading
// takes more than a moment, and doesn't block input.
class LoadingWheel : public forms::View {
 public:
  void onCreate() override;
};

}  // namespace common
