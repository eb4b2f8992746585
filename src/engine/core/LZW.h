#pragma once
// Shortens a small text into another text: each code is one character.
#include <optional>
#include <string>
#include <string_view>

namespace core {

class LZW {
 public:
  // Takes characters up to U+00FF; a text with others gives an empty one.
  static std::string compress(std::string_view text);
  // Nothing when `compress` cannot have written the text, or when it would grow beyond all use.
  static std::optional<std::string> decompress(std::string_view codes);
};

}  // namespace core
