#pragma once
// The cipher for data files and replies of the game service. Only the first 16 bytes of a key are used.
#include <optional>

#include "base/Bytes.h"

namespace core {

class XXTEA {
 public:
  // Appends the length of the data before encrypting, and pads the data to whole 32-bit words.
  static base::Bytes encrypt(const base::Bytes& data, std::string_view key);
  // Returns nothing if the stored length is impossible, which means that the key is wrong or the data is damaged.
  static std::optional<base::Bytes> decrypt(const base::Bytes& data, std::string_view key);
};

}  // namespace core
