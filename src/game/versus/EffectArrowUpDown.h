#pragma once
// An arrow beside a value that the last battle has changed. It points up or down, and shows the difference.
#include "engine/forms/View.h"

namespace versus {

class EffectArrowUpDown : public forms::View {
 public:
  explicit EffectArrowUpDown(bool isUp, int upDownCount = 0) : isUp_(isUp), count_(upDownCount) {}  // 0: only the arrow
  void onCreate() override;

 private:
  const bool isUp_;
  const int count_;
};

}  // namespace versus
