#pragma once
// Text encodings, line breaking, and hashes.
#include <string>
#include <string_view>
#include <vector>

#include "base/Bytes.h"

namespace platform {

// Converts text to valid UTF-8. The input is read as UTF-16 if it begins with a byte-order mark of UTF-16, otherwise as
// UTF-8. Invalid characters become U+FFFD.
std::string decodeText(const base::Bytes& bytes);

// Like `decodeText`, for files that people edit: also removes every \r, so that lines end with \n.
std::string editedText(std::string_view bytes);

std::u32string codePoints(std::string_view utf8);
std::string utf8(std::u32string_view codePoints);

// Splits text into pieces between which a line can break: words, blanks, and single Chinese or Japanese characters with
// their punctuation.
std::vector<std::u32string> splitForWrapping(std::u32string_view text);
bool isBlank(char32_t character);

std::string escape(std::string_view utf8);  // special characters become %XX or %uXXXX, with upper-case digits
std::string unescape(std::string_view text);
std::string formEncode(std::string_view utf8);  // for HTML forms: a space becomes "+", other special characters %XX
std::string formDecode(std::string_view text);

std::uint32_t colorNumber(std::string_view text);  // 0xFF0000 for "#f00" or "ff0000"

std::string md5(std::string_view bytes);  // 32 lower-case hexadecimal digits

}  // namespace platform
