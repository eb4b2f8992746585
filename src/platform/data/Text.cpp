/*
 * Converts text between UTF-8, UTF-16 and code points, and to and from percent escapes and form
 * data. UTF-8 is decoded by `next` and written by `append`, which both replace invalid input with
 * U+FFFD, so a pass through `codePoints` and `utf8` repairs any text. `formEncode` and
 * `formDecode` work on single bytes instead and repair nothing.
 */
#include "platform/data/Text.h"

#include <fmt/format.h>
#include <fmt/ranges.h>
#include <gnutls/crypto.h>

#include <cstdlib>

namespace platform {
namespace {

constexpr char32_t kReplacement = 0xFFFD;
constexpr char kHex[] = "0123456789ABCDEF";

void append(std::string& out, char32_t c) {
  // UTF-8 has no form for surrogates. Halves of pairs that `fromUtf16` or `unescape` couldn't join
  // end up here.
  if (c > 0x10FFFF || (c >= 0xD800 && c < 0xE000)) c = kReplacement;
  if (c < 0x80) {
    out += char(c);
  } else if (c < 0x800) {
    // The first byte holds the upper bits and each further one six more: 0xE9 becomes 0xC3 0xA9.
    out += char(0xC0 | c >> 6);
    out += char(0x80 | (c & 0x3F));
  } else if (c < 0x10000) {
    out += char(0xE0 | c >> 12);
    out += char(0x80 | (c >> 6 & 0x3F));
    out += char(0x80 | (c & 0x3F));
  } else {
    out += char(0xF0 | c >> 18);
    out += char(0x80 | (c >> 12 & 0x3F));
    out += char(0x80 | (c >> 6 & 0x3F));
    out += char(0x80 | (c & 0x3F));
  }
}

// Decodes the first code point, and returns it with its length in bytes. An invalid byte becomes U+FFFD.
std::pair<char32_t, std::size_t> next(std::string_view text) {
  auto byte = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
  // The text must not be empty, since its first byte is read without a check.
  unsigned char lead = byte(0);
  // Length 0 marks bytes that can't start a character: continuation bytes, 0xC0 and 0xC1, which
  // could only start needlessly long forms, and those from 0xF5, which lead beyond U+10FFFF.
  std::size_t length = lead < 0x80                   ? 1
                       : lead >= 0xC2 && lead < 0xE0 ? 2
                       : (lead & 0xF0) == 0xE0       ? 3
                       : lead >= 0xF0 && lead < 0xF5 ? 4
                                                     : 0;
  if (length == 0 || length > text.size()) return {kReplacement, 1};
  if (length == 1) return {lead, 1};
  // Removes the length marker from the first byte, which leaves 5, 4 or 3 bits for lengths 2, 3
  // and 4.
  char32_t c = lead & (0x7F >> length);
  for (std::size_t i = 1; i < length; ++i) {
    // Only the first byte is given up, so a valid character that follows a broken one is still
    // found.
    if ((byte(i) & 0xC0) != 0x80) return {kReplacement, 1};
    c = c << 6 | (byte(i) & 0x3F);
  }
  // Refuses characters written with more bytes than necessary, indexed by length. For example,
  // 0xE0 0x80 0x80 would be 0 in three bytes, but the smallest allowed is 0x800.
  constexpr char32_t kSmallest[] = {0, 0, 0x80, 0x800, 0x10000};
  if (c < kSmallest[length] || c > 0x10FFFF || (c >= 0xD800 && c < 0xE000)) return {kReplacement, 1};
  return {c, length};
}

std::string fromUtf16(const base::Bytes& bytes, bool bigEndian) {
  std::string out;
  auto unit = [&](std::size_t i) {
    return char32_t(bigEndian ? bytes[i] << 8 | bytes[i + 1] : bytes[i + 1] << 8 | bytes[i]);
  };
  // Starts behind the byte order mark, and ignores an odd last byte.
  for (std::size_t i = 2; i + 1 < bytes.size(); i += 2) {
    char32_t c = unit(i);
    if (c >= 0xD800 && c < 0xDC00 && i + 3 < bytes.size() && unit(i + 2) >= 0xDC00 && unit(i + 2) < 0xE000) {
      // Joins a surrogate pair: 0xD83D and 0xDE00 give 0x10000 + 0xF400 + 0x200 = 0x1F600. The
      // second unit is then skipped.
      c = 0x10000 + ((c - 0xD800) << 10) + (unit(i + 2) - 0xDC00);
      i += 2;
    }
    append(out, c);
  }
  return out;
}

int hexValue(char c) {
  if (c >= '0' && c <= '9') return c - '0';
  if (c >= 'a' && c <= 'f') return c - 'a' + 10;
  if (c >= 'A' && c <= 'F') return c - 'A' + 10;
  return -1;
}

// Reads a hexadecimal number of `count` digits. Returns -1 if it is invalid.
int hexNumber(std::string_view text, std::size_t start, std::size_t count) {
  if (start + count > text.size()) return -1;
  int number = 0;
  for (std::size_t i = start; i < start + count; ++i) {
    int digit = hexValue(text[i]);
    if (digit < 0) return -1;
    number = number * 16 + digit;
  }
  return number;
}

bool isLetterOrDigit(char32_t c) { return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }

}  // namespace

std::u32string codePoints(std::string_view text) {
  std::u32string result;
  // There are never more code points than bytes, so this is enough.
  result.reserve(text.size());
  while (!text.empty()) {
    auto [c, length] = next(text);
    result += c;
    text.remove_prefix(length);
  }
  return result;
}

std::string utf8(std::u32string_view codes) {
  std::string result;
  result.reserve(codes.size());
  for (char32_t c : codes) append(result, c);
  return result;
}

bool isBlank(char32_t c) { return c == ' ' || c == '\t'; }

// Splits text into pieces between which a line may break; joined together, they give the text
// again. A run of blanks is a piece of its own, and so is a word, while Eastern characters can be
// separated one by one. "go 北京。" becomes "go", " ", "北" and "京。".
std::vector<std::u32string> splitForWrapping(std::u32string_view text) {
  // Korean syllables begin at 0xAC00, outside these ranges, so Korean words stay whole.
  auto isEastern = [](char32_t c) { return (c >= 0x2E80 && c <= 0xABFF) || (c >= 0xFF00 && c <= 0xFFFF); };
  auto closes = [](char32_t c) {
    return std::u32string_view(U"，。！？、：；）》」』】”’…)]").find(c) != std::u32string_view::npos;
  };
  auto opens = [](char32_t c) { return std::u32string_view(U"（《「『【“‘([").find(c) != std::u32string_view::npos; };
  std::vector<std::u32string> result;
  for (std::size_t i = 0; i < text.size();) {
    std::size_t end = i;
    while (end < text.size() && isBlank(text[i]) && isBlank(text[end])) ++end;
    // After the first character or word, the piece only continues if it ends in an opening mark,
    // which must not be left at the end of a line.
    while (end < text.size() && !isBlank(text[end]) && (end == i || opens(text[end - 1]))) {
      if (!isEastern(text[end++]))
        while (end < text.size() && !isBlank(text[end]) && !isEastern(text[end])) ++end;
      while (end < text.size() && closes(text[end])) ++end;
    }
    result.emplace_back(text.substr(i, end - i));
    i = end;
  }
  return result;
}

std::string decodeText(const base::Bytes& bytes) {
  // A byte order mark decides between the two kinds of UTF-16. Text without one is taken as UTF-8.
  if (bytes.size() >= 2 && bytes[0] == 0xFF && bytes[1] == 0xFE) return fromUtf16(bytes, false);
  if (bytes.size() >= 2 && bytes[0] == 0xFE && bytes[1] == 0xFF) return fromUtf16(bytes, true);
  std::string_view text = base::asText(bytes);
  if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
  return utf8(codePoints(text));
}

std::string editedText(std::string_view bytes) {
  std::string text = decodeText(base::asBytes(bytes));
  // Turns "\r\n" into "\n", but also removes a lone "\r" without a replacement.
  std::erase(text, '\r');
  return text;
}

std::string escape(std::string_view text) {
  std::string out;
  auto unit = [&](char32_t c) {
    // `strchr` also finds the terminating zero, so `c` must be tested first. The limit of 0x80 is
    // needed because the cast would otherwise turn U+0140 into "@".
    if (isLetterOrDigit(c) || (c && c < 0x80 && std::strchr("@*_+-./", char(c)))) {
      out += char(c);
    } else if (c < 0x100) {
      out += {'%', kHex[c >> 4], kHex[c & 15]};
    } else {
      out += "%u";
      for (int shift : {12, 8, 4, 0}) out += kHex[c >> shift & 15];
    }
  };
  for (char32_t c : codePoints(text)) {
    // The format knows only 16-bit units, so larger code points are written as a surrogate pair:
    // U+1F600 becomes %uD83D%uDE00.
    if (c >= 0x10000) {
      unit(0xD800 + ((c - 0x10000) >> 10));
      unit(0xDC00 + ((c - 0x10000) & 0x3FF));
    } else {
      unit(c);
    }
  }
  return out;
}

std::string unescape(std::string_view text) {
  std::u32string units;
  for (std::size_t i = 0; i < text.size();) {
    int number = -1;
    std::size_t length = 1;
    if (text[i] == '%' && i + 1 < text.size() && text[i + 1] == 'u') {
      number = hexNumber(text, i + 2, 4);
      length = 6;
    } else if (text[i] == '%') {
      number = hexNumber(text, i + 1, 2);
      length = 3;
    }
    // An invalid escape isn't an error. The "%" is kept as it is, and reading goes on right after
    // it.
    if (number < 0) {
      auto [c, bytes] = next(text.substr(i));
      units += c;
      i += bytes;
      continue;
    }
    i += length;
    // Joins a pair of surrogates that `escape` wrote separately. The first half is already the
    // last unit, and is replaced by the complete code point.
    bool isLowSurrogate =
        !units.empty() && units.back() >= 0xD800 && units.back() < 0xDC00 && number >= 0xDC00 && number < 0xE000;
    if (isLowSurrogate)
      units.back() = 0x10000 + ((units.back() - 0xD800) << 10) + char32_t(number - 0xDC00);
    else
      units += char32_t(number);
  }
  return utf8(units);
}

std::string formEncode(std::string_view text) {
  std::string out;
  for (char c : text) {
    auto byte = static_cast<unsigned char>(c);
    // Works on bytes, so "é" becomes %C3%A9, whereas `escape` gives %E9.
    if (isLetterOrDigit(byte) || c == '-' || c == '_' || c == '.' || c == '*')
      out += c;
    else if (c == ' ')
      out += '+';
    else
      out += {'%', kHex[byte >> 4], kHex[byte & 15]};
  }
  return out;
}

std::string formDecode(std::string_view text) {
  std::string out;
  for (std::size_t i = 0; i < text.size(); ++i) {
    // An incomplete or invalid escape gives -1, and its "%" is copied unchanged.
    int number = text[i] == '%' ? hexNumber(text, i + 1, 2) : -1;
    if (number >= 0) {
      out += char(number);
      // Together with the loop's own step, this skips all three characters.
      i += 2;
    } else
      out += text[i] == '+' ? ' ' : text[i];
  }
  return out;
}

std::uint32_t colorNumber(std::string_view text) {
  // The comparison gives 1 or 0, which is the number of characters to skip.
  std::string digits(text.substr(text.starts_with('#')));
  // Doubles each digit of the short form: "f80" becomes "ff8800".
  if (digits.size() == 3) digits = {digits[0], digits[0], digits[1], digits[1], digits[2], digits[2]};
  // Reading stops at the first character that isn't a hexadecimal digit, so text without digits
  // gives 0, which is black. The mask drops everything above 24 bits, such as alpha.
  return std::uint32_t(std::strtoul(digits.c_str(), nullptr, 16)) & 0xFFFFFF;
}

std::string md5(std::string_view bytes) {
  unsigned char digest[16];
  gnutls_hash_fast(GNUTLS_DIG_MD5, bytes.data(), bytes.size(), digest);
  // The format applies to each of the 16 bytes, which gives 32 lower-case digits with leading
  // zeros kept.
  return fmt::format("{:02x}", fmt::join(digest, ""));
}

}  // namespace platform
