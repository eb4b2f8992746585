#include "pack/Scanner.h"

#include <algorithm>
#include <cctype>
#include <charconv>

#include "pack/ContentError.h"

namespace pack {

std::vector<std::string> split(std::string_view text, char separator) {
  std::vector<std::string> parts;
  for (std::size_t start = 0, end; start <= text.size(); start = end + 1) {
    end = std::min(text.find(separator, start), text.size());
    parts.emplace_back(text.substr(start, end - start));
  }
  return parts;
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
static Number readNumber(std::string_view& rest, const Scanner& scanner) {
  Number value{};
  auto [end, error] = std::from_chars(rest.data(), rest.data() + rest.size(), value);
  if (error != std::errc()) scanner.fail("a number");
  rest.remove_prefix(std::size_t(end - rest.data()));
  return value;
}

int Scanner::readInt() { return readNumber<int>(rest_, *this); }

double Scanner::readDouble() { return readNumber<double>(rest_, *this); }

void Scanner::fail(const std::string& wanted) const {
  const std::string found = isAtEnd() ? "the end of the text" : "\"" + std::string(rest_) + "\"";
  const bool isFraction = rest_.size() > 1 && rest_[0] == ',' && std::isdigit(static_cast<unsigned char>(rest_[1]));
  throw ContentError(
      line_, "\"" + std::string(all_) + "\": expected " + wanted + ", found " + found +
                 (isFraction ? "; write decimals with a dot" : ""));
}

}  // namespace pack
