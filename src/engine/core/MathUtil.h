#pragma once
// Random draws of the rules.
#include <span>

#include "base/Random.h"

namespace core::MathUtil {

inline int getRandomInt(int max) { return base::Random::main().below(max); }
inline int getRandomIntByRange(int min, int max) {
  return max <= min ? min : min + getRandomInt(max - min);
}  // below max
inline bool hundredRandomProbability(int chance) { return getRandomInt(100) < chance; }
inline bool tenThousandsRandomProbability(int chance) { return getRandomInt(10000) < chance; }

// An index, each with its weight's share of the chances; -1 when there is nothing to choose.
inline int RandomRelativeRatio(std::span<const int> weights) {
  int total = 0;
  for (int weight : weights) total += weight;
  int draw = getRandomInt(total);
  for (std::size_t i = 0; i < weights.size(); ++i) {
    if (draw < weights[i]) return int(i);
    draw -= weights[i];
  }
  return -1;
}

}  // namespace core::MathUtil
