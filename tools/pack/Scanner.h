#pragma once
// Parses the short notations in table cells, such as "attack-35%/4s@40%", from left to right. Throws a `ContentError`
// if the text is different from what is expected.
#include <limits>
#include <string>
#include <string_view>
#include <vector>

namespace pack {

std::vector<std::string> split(std::string_view text, char separator);

inline constexpr int kNoLimit = std::numeric_limits<int>::max();
// Throws a `ContentError` if the number isn't between the limits, both included. `what` names the number.
void checkLimits(int line, const std::string& what, double number, double least, double most);

class Scanner {
 public:
  Scanner(std::string_view text, int line) : all_(text), rest_(text), line_(line) {}

  bool isAtEnd() const { return rest_.empty(); }
  bool isNext(char character) const { return !isAtEnd() && rest_[0] == character; }
  bool accept(std::string_view word);  // skips `word` and returns true, if it comes next
  void expect(std::string_view word);
  void expectEnd() const;

  std::string readWord();  // reads lowercase letters
  // Negative numbers are errors unless `least` allows them.
  int readInt(int least = 0, int most = kNoLimit);
  double readDouble(double least = 0, double most = kNoLimit);

  [[noreturn]] void fail(const std::string& wanted) const;

 private:
  template <class Number>
  Number readNumber(Number least, Number most);

  std::string_view all_, rest_;
  int line_;
};

}  // namespace pack
