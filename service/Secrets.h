#pragma once
// Hashes passwords and tokens. The service saves only these hashes, so that nobody can log in with stolen data.
#include <functional>
#include <string>

#include "base/Scope.h"

namespace service {

// Takes tens of ms, to make guessing expensive. To check a password, pass the stored hash as `setting`: the right
// password results in the same hash. To hash a new password, leave `setting` empty.
std::string passwordHash(const std::string& password, std::string setting = "");

// The same on a worker thread. `callback` is called on the main thread.
void hashInBackground(
    const base::Life& life, std::string password, std::string setting,
    std::function<void(std::string digest)> callback);

std::string tokenHash(const std::string& token);

}  // namespace service
