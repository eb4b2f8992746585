#pragma once
// Hashes passwords and tokens. The service saves only these hashes, so that nobody can log in with stolen data.
#include <string>

namespace service {

// Takes tens of ms, to make guessing expensive. To check a password, pass the stored hash as `setting`: the right
// password results in the same hash. To hash a new password, leave `setting` empty.
std::string passwordHash(const std::string& password, std::string setting = "");

std::string tokenHash(const std::string& token);

}  // namespace service
