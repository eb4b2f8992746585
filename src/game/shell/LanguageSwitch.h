#pragma once
#include <string>

namespace shell {

// Brings the language's pack up to date where that is needed, then changes the running game over under the curtain.
// What fails on the way leaves the language as it is.
void changeLanguage(const std::string& code);

}  // namespace shell
