#pragma once
// LZW compression of short texts. The result is a text again, in which each character is one code.
#include <optional>
#include <string>
#include <string_view>

namespace core {

class LZW {
 public:
  // Returns "" if the text has characters above U+00FF.
  static std::string compress(std::string_view text);
  // Returns nothing if the codes are invalid, or if the text would be longer than 1,048,576 characters.
  static std::optional<std::string> decompress(std::string_view codes);
};

}  // namespace core
