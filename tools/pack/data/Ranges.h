#pragma once
#include <algorithm>
#include <span>

namespace pack {

// Numbers that the program asks for by itself, whatever the tables say.
struct Range {
  int first, last;
};

inline bool within(std::span<const Range> ranges, int number) {
  return std::any_of(
      ranges.begin(), ranges.end(), [&](const Range& range) { return number >= range.first && number <= range.last; });
}

}  // namespace pack
