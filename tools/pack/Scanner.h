#pragma once
// Reads the small notations inside cells, such as "attack-35%/4s@40%", from left to right.
#include <string>
#include <string_view>
#include <vector>

namespace pack {

std::vector<std::string> split(std::string_view text, char separator);

class Scanner {
 public:
  Scanner(std::string_view text, int line) : all_(text), rest_(text), line_(line) {}

  bool done() const { return rest_.empty(); }
  bool next(char character) const { return !done() && rest_[0] == character; }
  bool take(std::string_view word);  // steps over it, if it comes next
  void expect(std::string_view word);
  void end() const;  // nothing may be left

  std::string word();  // small letters
  int whole();
  double real();

  [[noreturn]] void fail(const std::string& wanted) const;

 private:
  std::string_view all_, rest_;
  int line_;
};

}  // namespace pack
