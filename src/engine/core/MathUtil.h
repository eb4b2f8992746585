#pragma once
// Random numbers for the game's rules.
#include <algorithm>
#include <functional>

#include "base/Random.h"

namespace core::MathUtil {

inline int getRandomInt(int max) { return base::Random::main().below(max); }
// Returns a number from `min` to `max - 1`. If only one result is possible, no random number is used up.
inline int getRandomIntByRange(int min, int max, base::Random& random = base::Random::main()) {
  return max - min <= 1 ? min : min + random.below(max - min);
}
inline bool hundredRandomProbability(int chance) { return getRandomInt(100) < chance; }
inline bool tenThousandsRandomProbability(int chance) { return getRandomInt(10000) < chance; }

// Picks a random entry, with a probability in proportion to its weight, and returns its index. Returns -1 if no weight
// is above 0.
template <class Entries, class Weight = std::identity>
int RandomRelativeRatio(const Entries& entries, Weight weight = {}, base::Random& random = base::Random::main()) {
  auto weightOf = [&](const auto& entry) { return std::max(0, std::invoke(weight, entry)); };
  int total = 0, index = 0;
  for (const auto& entry : entries) total += weightOf(entry);
  int drawn = random.below(total);
  for (const auto& entry : entries) {
    if (drawn < weightOf(entry)) return index;
    drawn -= weightOf(entry);
    ++index;
  }
  return -1;
}

}  // namespace core::MathUtil
