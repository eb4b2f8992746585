#pragma once
// Beside a figure that the last battle has changed: which way, and by how much. It goes with what it lies on.
#include "engine/forms/View.h"

namespace versus {

class EffectArrowUpDown : public forms::View {
 public:
  explicit EffectArrowUpDown(bool isUp, int upDownCount = 0) : isUp_(isUp), count_(upDownCount) {}  // 0: no number
  void onCreate() override;

 private:
  const bool isUp_;
  const int count_;
};

}  // namespace versus
