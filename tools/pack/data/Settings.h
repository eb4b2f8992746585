#pragma once
#include "pack/Package.h"

namespace pack {

// The configuration files; the dynamic one is enciphered when the static one says so.
void writeSettings(Package& package);

// What the game service sends to players; it reads the table itself.
void checkLetters(Package& package);

}  // namespace pack
