#pragma once
// Random numbers. The same seed always gives the same sequence, so a game can be repeated. The rules and the visual
// effects have separate generators: a view that used `main` would change the sequence that the rules get.
#include <cstdint>

namespace base {

class Random {
 public:
  explicit Random(std::uint64_t seed = 1) { this->seed(seed); }
  void seed(std::uint64_t seed);

  double next();  // uniform, 0 <= r < 1
  int below(int limit) { return int(next() * limit); }

  static Random& main();       // for the rules; each battle has its own generator
  static Random& views();      // for everything that doesn't affect the rules, such as particles and suggested names
  static void seedRandomly();  // seeds both with random numbers from the system

 private:
  std::uint64_t state_;
};

}  // namespace base
