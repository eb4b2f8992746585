#pragma once
// Celebrates victories and new medals.
#include "engine/forms/View.h"

namespace effects {

// Confetti in the colors of the cells, which falls through the area `sky`, one piece after another.
class Confetti : public forms::View {
 public:
  // `delay`: ms until the first piece falls
  Confetti(const base::Rect& sky, int count, double delay = 0) : sky_(sky), count_(count), delay_(delay) {}
  void onCreate() override;

 private:
  void drop();

  const base::Rect sky_;
  const int count_;
  const double delay_;
};

}  // namespace effects
