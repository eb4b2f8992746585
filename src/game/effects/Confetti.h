#pragma once
#include "engine/forms/View.h"

namespace effects {

// Paper in the colours of the cells, which falls through a part of its parent for a while.
class Confetti : public forms::View {
 public:
  Confetti(const base::Rect& sky, int count, double delay = 0) : sky_(sky), count_(count), delay_(delay) {}  // ms
  void onCreate() override;

 private:
  void drop();

  const base::Rect sky_;
  const int count_;
  const double delay_;
};

}  // namespace effects
