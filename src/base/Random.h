#pragma once
// Random numbers from a seed: the same seed, the same game. What only looks random draws from `views`, so that
// pictures never change the rules' sequence.
#include <cstdint>

namespace base {

class Random {
 public:
  explicit Random(std::uint64_t seed = 1) { this->seed(seed); }
  void seed(std::uint64_t seed);

  double next();  // uniform, 0 <= r < 1
  int below(int limit) { return int(next() * limit); }

  static Random& main();   // rules
  static Random& views();  // sparkles, blinks, shakes, proposed names, the marks of requests
  static void shuffle();   // both of them, so that no start of a program is like another

 private:
  std::uint64_t state_;
};

}  // namespace base
