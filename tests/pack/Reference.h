#pragma once
// Compares animated figures and the opening movie with reference files beside the tests. The files were written after
// the animations had been checked by eye.
#include <fmt/ranges.h>
#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <fstream>
#include <sstream>
#include <string>
#include <vector>

namespace pack {

inline std::string referencePath(const std::string& file) { return VELBROOK_ROOT "/tests/pack/" + file; }

inline std::string rounded(std::vector<double> numbers, double factor, const char* separator) {
  for (double& n : numbers) n = std::round(n * factor) / factor + 0.;  // turns -0 into 0
  return fmt::format("{}", fmt::join(numbers, separator));
}

// Whether two texts are the same, except for small differences between their numbers.
inline bool isAlike(const char* a, const char* b, double tolerance) {
  while (*a && *b) {
    char *afterA, *afterB;
    double x = std::strtod(a, &afterA), y = std::strtod(b, &afterB);
    if (afterA == a || afterB == b) {
      if (*a++ != *b++) return false;
    } else {
      if (!(std::abs(x - y) < tolerance)) return false;
      a = afterA;
      b = afterB;
    }
  }
  return *a == *b;
}

inline void expectReference(const std::string& file, const std::string& text, double tolerance) {
  if (std::getenv("VELBROOK_RENEW")) std::ofstream(referencePath(file)) << text;
  std::ifstream reference(referencePath(file));
  std::istringstream lines(text);
  int number = 0;
  std::string actual, expected;
  for (; std::getline(lines, actual); ++number)
    ASSERT_TRUE(std::getline(reference, expected) && isAlike(actual.c_str(), expected.c_str(), tolerance))
        << file << " expects\n  " << expected << "\nbut the result is\n  " << actual
        << "\nTo accept the new results: VELBROOK_RENEW=1 build/release/test-pack --gtest_filter=*Reference";
  EXPECT_FALSE(std::getline(reference, expected)) << file << " also expects\n  " << expected;
  EXPECT_GT(number, 40);
}

}  // namespace pack
