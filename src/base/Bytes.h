#pragma once
// Binary data, such as the content of a file, and its conversion from and to text.
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace base {

using Bytes = std::vector<std::uint8_t>;

inline std::string_view asText(const Bytes& bytes) {
  return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}
inline Bytes asBytes(std::string_view text) {
  auto* begin = reinterpret_cast<const std::uint8_t*>(text.data());
  return {begin, begin + text.size()};
}

}  // namespace base
