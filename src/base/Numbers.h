#pragma once
#include <cmath>
#include <cstdint>
#include <limits>

namespace base {

constexpr double kPi = 3.14159265358979323846;

// The one conversion from real to whole numbers: cut toward zero; what is no number gives 0, what is too large the
// limit.
template <class Whole = int>
constexpr Whole cut(double value) {
  using Limits = std::numeric_limits<Whole>;
  if (value != value) return 0;
  if (value >= double(Limits::max())) return Limits::max();
  if (value <= double(Limits::min())) return Limits::min();
  return Whole(value);
}

// Sums of currencies stop at the limit instead of turning around.
template <class Whole>
constexpr Whole addSaturating(Whole a, Whole b) {
  Whole sum{};
  if (!__builtin_add_overflow(a, b, &sum)) return sum;
  return b > 0 ? std::numeric_limits<Whole>::max() : std::numeric_limits<Whole>::min();
}

}  // namespace base
