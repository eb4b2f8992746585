#include "base/Random.h"

#include <random>

namespace base {

// The algorithm is SplitMix64. It needs only 64 bits of state and passes the usual statistical tests.
void Random::seed(std::uint64_t seed) { state_ = seed; }

double Random::next() {
  std::uint64_t z = (state_ += 0x9e3779b97f4a7c15);
  z = (z ^ (z >> 30)) * 0xbf58476d1ce4e5b9;
  z = (z ^ (z >> 27)) * 0x94d049bb133111eb;
  return double((z ^ (z >> 31)) >> 11) * 0x1p-53;
}

Random& Random::main() {
  static Random random;
  return random;
}

Random& Random::views() {
  static Random random(2);
  return random;
}

void Random::seedRandomly() {
  std::random_device device;
  for (Random* random : {&main(), &views()}) random->seed(std::uint64_t(device()) << 32 | device());
}

}  // namespace base
