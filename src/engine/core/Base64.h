#pragma once
// Base64 with the standard alphabet, or with the one that is safe in web addresses.
#include "base/Bytes.h"

namespace core {

class Base64 {
 public:
  static std::string encode(std::string_view bytes);
  static std::string encodeURLSafe(std::string_view bytes);
  static std::string encodeByteArray(const base::Bytes& bytes) { return encode(base::asText(bytes)); }
  static std::string encodeURLSafeByteArray(const base::Bytes& bytes) { return encodeURLSafe(base::asText(bytes)); }

  // Accepts both alphabets, with or without "=" at the end. All other characters are skipped.
  static std::string decode(std::string_view text);
  static base::Bytes decodeToByteArray(std::string_view text) { return base::asBytes(decode(text)); }
};

}  // namespace core
