#pragma once
// Arithmetic that is safe even with absurd numbers from files and messages.
#include <cmath>
#include <cstdint>
#include <limits>

namespace base {

constexpr double kPi = 3.14159265358979323846;

// Converts a real number to an integer by cutting off its fraction. NaN becomes 0, and a number out of range becomes
// the nearest limit. Use this instead of a cast, which is undefined in these cases.
template <class Whole = int>
constexpr Whole truncate(double value) {
  using Limits = std::numeric_limits<Whole>;
  if (value != value) return 0;
  if (value >= double(Limits::max())) return Limits::max();
  if (value <= double(Limits::min())) return Limits::min();
  return Whole(value);
}

// Adds without overflow: the sum stops at the limits of the type.
template <class Whole>
constexpr Whole addSaturating(Whole a, Whole b) {
  Whole sum{};
  if (!__builtin_add_overflow(a, b, &sum)) return sum;
  return b > 0 ? std::numeric_limits<Whole>::max() : std::numeric_limits<Whole>::min();
}

}  // namespace base
