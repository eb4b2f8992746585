#include "engine/core/XXTEA.h"

#include <algorithm>
#include <array>

namespace core {
namespace {

using Words = std::vector<std::uint32_t>;
using Key = std::array<std::uint32_t, 4>;

constexpr std::uint32_t kDelta = 0x9E3779B9;

Words wordsOf(const base::Bytes& bytes) {
  Words words((bytes.size() + 3) / 4);
  for (std::size_t i = 0; i < bytes.size(); ++i) words[i / 4] |= std::uint32_t(bytes[i]) << (i % 4 * 8);
  return words;
}

base::Bytes bytesOf(const Words& words, std::size_t length) {
  base::Bytes bytes(length);
  for (std::size_t i = 0; i < length; ++i) bytes[i] = std::uint8_t(words[i / 4] >> (i % 4 * 8));
  return bytes;
}

Key keyOf(std::string_view text) {
  Key key{};
  for (std::size_t i = 0; i < std::min<std::size_t>(text.size(), 16); ++i)
    key[i / 4] |= std::uint32_t(std::uint8_t(text[i])) << (i % 4 * 8);
  return key;
}

std::uint32_t cyclesFor(const Words& words) { return std::uint32_t(6 + 52 / words.size()); }

// The value by which a word changes in one cycle. It depends on the words before it (`z`) and after it (`y`), on the
// sum of this cycle, and on one word of the key.
std::uint32_t mix(std::uint32_t z, std::uint32_t y, std::uint32_t sum, std::size_t index, const Key& key) {
  return (((z >> 5) ^ (y << 2)) + ((y >> 3) ^ (z << 4))) ^ ((sum ^ y) + (key[(index & 3) ^ ((sum >> 2) & 3)] ^ z));
}

}  // namespace

base::Bytes XXTEA::encrypt(const base::Bytes& data, std::string_view keyText) {
  if (data.empty()) return {};
  Words v = wordsOf(data);
  v.push_back(std::uint32_t(data.size()));
  const Key key = keyOf(keyText);
  std::uint32_t sum = 0;
  for (std::uint32_t cycles = cyclesFor(v); cycles; --cycles) {
    sum += kDelta;
    std::uint32_t z = v.back();
    for (std::size_t p = 0; p < v.size(); ++p) z = v[p] += mix(z, v[p + 1 < v.size() ? p + 1 : 0], sum, p, key);
  }
  return bytesOf(v, v.size() * 4);
}

std::optional<base::Bytes> XXTEA::decrypt(const base::Bytes& data, std::string_view keyText) {
  if (data.empty()) return base::Bytes{};
  Words v = wordsOf(data);
  if (v.size() < 2) return std::nullopt;  // too short for data and its length
  const Key key = keyOf(keyText);
  for (std::uint32_t sum = cyclesFor(v) * kDelta; sum; sum -= kDelta) {
    std::uint32_t y = v.front();
    for (std::size_t p = v.size(); p-- > 0;) y = v[p] -= mix(v[p ? p - 1 : v.size() - 1], y, sum, p, key);
  }
  const std::size_t length = v.back(), capacity = (v.size() - 1) * 4;
  if (length > capacity || length + 3 < capacity) return std::nullopt;
  return bytesOf(v, length);
}

}  // namespace core
