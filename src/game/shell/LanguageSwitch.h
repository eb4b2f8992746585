#pragma once
// Lets players change the language without restarting the game.
#include <string>

namespace shell {

// Switches the title screen to another language, behind the curtain. First it downloads the language's pack if that is
// missing or outdated. If the new language can't be loaded, the old one stays.
void changeLanguage(const std::string& code);

}  // namespace shell
