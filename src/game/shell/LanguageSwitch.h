#pragma once
#include <string>

namespace shell {

// Switches the running game to another language, behind the curtain. First it downloads the language's pack if that is
// missing or outdated. If anything fails, the old language stays.
void changeLanguage(const std::string& code);

}  // namespace shell
