/*
 * Turns passwords into salted libcrypt hashes, which carry their own setting, and tokens into
 * unsalted SHA-256 digests.
 */
#include "service/Secrets.h"

#include <crypt.h>
#include <fmt/format.h>
#include <fmt/ranges.h>
#include <gnutls/crypto.h>

#include <memory>

namespace service {

std::string passwordHash(const std::string& password, std::string setting) {
  constexpr unsigned long kCost = 3;
  auto memory = std::make_unique<crypt_data>();
  if (setting.empty()) {
    char made[CRYPT_GENSALT_OUTPUT_SIZE];
    // Given no random bytes, libcrypt draws the salt from the system.
    if (!crypt_gensalt_rn("$y$", kCost, nullptr, 0, made, sizeof made)) return "";
    setting = made;
  }
  const char* digest = crypt_rn(password.c_str(), setting.c_str(), memory.get(), sizeof *memory);
  // Null means failure, for example because of a malformed setting.
  return digest ? digest : "";
}

std::string tokenHash(const std::string& token) {
  unsigned char digest[32];
  gnutls_hash_fast(GNUTLS_DIG_SHA256, token.data(), token.size(), digest);
  // Two digits per byte, so 5 becomes "05" and the text has 64 characters.
  return fmt::format("{:02x}", fmt::join(digest, ""));
}

}  // namespace service
