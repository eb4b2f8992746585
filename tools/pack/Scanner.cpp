/*
 * Parses a text by cutting what it has matched off the front of `rest_`, while `all_` keeps the
 * whole text for messages. `accept` only answers whether a word comes next; the other reading
 * methods call `fail` on a mismatch, which throws an error with the line given to the constructor.
 * A number must also pass `checkLimits` before it is removed.
 */
#include "pack/Scanner.h"

#include <fmt/format.h>

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>

#include "pack/ContentError.h"

namespace pack {

std::vector<std::string> split(std::string_view text, char separator) {
  std::vector<std::string> parts;
  // Goes on while `start` equals the size, so an empty text gives one empty part, and "a," gives
  // "a" and "".
  for (std::size_t start = 0, end; start <= text.size(); start = end + 1) {
    end = std::min(text.find(separator, start), text.size());
    parts.emplace_back(text.substr(start, end - start));
  }
  return parts;
}

void checkLimits(int line, const std::string& what, double number, double least, double most) {
  if (!(number >= least))  // also true for "nan"
    throw ContentError(line, fmt::format("{} can't be below {}", what, least));
  if (number > most) throw ContentError(line, fmt::format("{} can't be above {}", what, most));
}

bool Scanner::accept(std::string_view word) {
  if (!rest_.starts_with(word)) return false;
  rest_.remove_prefix(word.size());
  return true;
}

void Scanner::expect(std::string_view word) {
  if (!accept(word)) fail("\"" + std::string(word) + "\"");
}

void Scanner::expectEnd() const {
  if (!isAtEnd()) fail("the end of the text");
}

std::string Scanner::readWord() {
  std::size_t length = 0;
  while (length < rest_.size() && rest_[length] >= 'a' && rest_[length] <= 'z') ++length;
  if (!length) fail("a word");
  std::string word(rest_.substr(0, length));
  rest_.remove_prefix(length);
  return word;
}

template <class Number>
Number Scanner::readNumber(Number least, Number most) {
  Number value{};
  auto [end, error] = std::from_chars(rest_.data(), rest_.data() + rest_.size(), value);
  double number = value;
  // The text is a number but doesn't fit the type, and `value` is still 0. Infinity makes
  // `checkLimits` report it, as for the int "99999999999".
  if (error == std::errc::result_out_of_range)
    number = isNext('-') ? -HUGE_VAL : HUGE_VAL;
  else if (error != std::errc())
    fail("a number");
  checkLimits(line_, fmt::format("\"{}\": {}", all_, std::string_view(rest_.data(), end)), number, least, most);
  rest_.remove_prefix(std::size_t(end - rest_.data()));
  return value;
}

int Scanner::readInt(int least, int most) { return readNumber(least, most); }

double Scanner::readDouble(double least, double most) { return readNumber(least, most); }

void Scanner::fail(const std::string& wanted) const {
  const std::string found = isAtEnd() ? "the end of the text" : "\"" + std::string(rest_) + "\"";
  // In "1,5", an int or double ends after the "1", so the next `expect` finds ",5" and the message
  // gets the hint.
  const bool isFraction = rest_.size() > 1 && rest_[0] == ',' && std::isdigit(static_cast<unsigned char>(rest_[1]));
  throw ContentError(
      line_, "\"" + std::string(all_) + "\": expected " + wanted + ", found " + found +
                 (isFraction ? "; write decimals with a dot" : ""));
}

}  // namespace pack
