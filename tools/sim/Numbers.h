#pragma once
// Reads numbers from command lines and scripts.
#include <fmt/format.h>

#include <charconv>
#include <limits>
#include <stdexcept>
#include <string>

namespace sim {

// Throws an exception if the whole text isn't a number, or if the number is below `least`.
template <class Number>
Number numberIn(const std::string& text, Number least = std::numeric_limits<Number>::lowest()) {
  Number number = 0;
  const char* end = text.data() + text.size();
  auto [stopped, error] = std::from_chars(text.data(), end, number);
  if (error == std::errc::result_out_of_range) throw std::invalid_argument(text + " is out of range");
  if (error != std::errc() || stopped != end)
    throw std::invalid_argument(
        fmt::format("\"{}\" isn't a {}", text, std::numeric_limits<Number>::is_integer ? "whole number" : "number"));
  if (number < least) throw std::invalid_argument(fmt::format("{} is too low; the lowest value is {}", text, least));
  return number;
}

}  // namespace sim
