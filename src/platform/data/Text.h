#pragma once
// Encodings of text and digests.
#include <string>
#include <string_view>
#include <vector>

#include "base/Bytes.h"

namespace platform {

// To UTF-8: a byte-order mark decides, without one the bytes are UTF-8; what is broken becomes U+FFFD.
std::string decodeText(const base::Bytes& bytes);

// The text of a file that people edit. Whatever program wrote it: no byte-order mark, and \n alone ends a line.
std::string editedText(std::string_view bytes);

std::u32string codePoints(std::string_view utf8);
std::string utf8(std::u32string_view codePoints);

// Pieces between which a line may break: words, blanks, single eastern characters with the marks around them.
std::vector<std::u32string> breakable(std::u32string_view text);
bool isBlank(char32_t character);

std::string escape(std::string_view utf8);  // %XX and %uXXXX, upper-case hex
std::string unescape(std::string_view text);
std::string formEncode(std::string_view utf8);  // blank "+", others %XX
std::string formDecode(std::string_view text);

std::uint32_t colorNumber(std::string_view text);  // "#f00", "ff0000"

std::string md5(std::string_view bytes);  // 32 lower-case hexadecimal digits

}  // namespace platform
