#pragma once
// An arrow beside a number that the last battle has changed: up or down, and by how much.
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
