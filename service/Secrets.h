#pragma once
// What the service keeps of passwords and tokens: nothing that would open an account.
#include <functional>
#include <string>

#include "base/Scope.h"

namespace service {

// Takes tens of ms on purpose, beside the main thread; `made` then runs on it. A kept digest is its own `setting`, and
// the same password gives it again; none makes a new one.
void digestPassword(
    const base::Life& life, std::string password, std::string setting, std::function<void(std::string digest)> made);

std::string digestToken(const std::string& token);

}  // namespace service
