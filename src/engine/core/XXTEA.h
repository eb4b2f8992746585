#pragma once
// The block cipher of data files and of the game service's replies. Only the first 16 bytes of a key take
// part.
#include <optional>

#include "base/Bytes.h"

namespace core {

class XXTEA {
 public:
  // Whole words, the last of which holds the plain length.
  static base::Bytes encrypt(const base::Bytes& data, std::string_view key);
  // Nothing when the length does not fit: a wrong key, or damaged data.
  static std::optional<base::Bytes> decrypt(const base::Bytes& data, std::string_view key);
};

}  // namespace core
