#pragma once
// What the service keeps of passwords and tokens: nothing that would open an account.
#include <functional>
#include <string>

#include "base/Scope.h"

namespace service {

// Takes tens of ms on purpose. To check a password, give the kept digest as `setting`: the right password gives the
// same digest again. An empty `setting` makes a new digest.
std::string passwordDigest(const std::string& password, std::string setting = "");

// The same beside the main thread; `made` then runs on the main thread.
void digestPassword(
    const base::Life& life, std::string password, std::string setting, std::function<void(std::string digest)> made);

std::string digestToken(const std::string& token);

}  // namespace service
