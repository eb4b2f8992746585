/*
 * Converts bytes to Base64 text and back. Both encoders share one routine and differ only in the
 * alphabet passed to it. Decoding looks each character up in a table built from both alphabets, so
 * it needn't know which one was used.
 */
#include "engine/core/Base64.h"

#include <array>

namespace core {
namespace {

constexpr std::string_view kStandard = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr std::string_view kURLSafe = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_";

constexpr auto kValues = [] {
  std::array<int, 256> values{};
  values.fill(-1);
  for (int i = 0; i < 64; ++i) values[std::uint8_t(kStandard[i])] = values[std::uint8_t(kURLSafe[i])] = i;
  return values;
}();

std::string encodeWith(std::string_view alphabet, std::string_view bytes) {
  std::string text;
  text.reserve((bytes.size() + 2) / 3 * 4);
  std::uint32_t bits = 0;
  int count = 0;
  for (char byte : bytes) {
    bits = bits << 8 | std::uint8_t(byte);
    for (count += 8; count >= 6; count -= 6) text += alphabet[bits >> (count - 6) & 63];
  }
  // One or two bytes after the last full group of three leave 2 or 4 bits, which zeros fill up to
  // 6: "A" (0x41) gives "QQ==".
  if (count) text += alphabet[bits << (6 - count) & 63];
  while (text.size() % 4) text += '=';
  return text;
}

}  // namespace

std::string Base64::encode(std::string_view bytes) { return encodeWith(kStandard, bytes); }

std::string Base64::encodeURLSafe(std::string_view bytes) { return encodeWith(kURLSafe, bytes); }

std::string Base64::decode(std::string_view text) {
  std::string bytes;
  std::uint32_t bits = 0;
  int position = 0;  // position of the character in its group of four
  for (char character : text) {
    if (character == '=' && position >= 2) break;
    const int value = kValues[std::uint8_t(character)];
    if (value < 0) continue;
    bits = bits << 6 | std::uint32_t(value);
    // The first character of a group gives no byte yet. At positions 1, 2 and 3 the shift is 4, 2
    // and 0, and `char` drops the older bits above.
    if (position) bytes += char(bits >> (6 - 2 * position));
    position = (position + 1) % 4;
  }
  return bytes;
}

}  // namespace core
