#pragma once
#include "pack/Package.h"

namespace pack {

// Writes the configuration files. The dynamic one is encrypted if the setting `IS_DYNAMIC_ENCRYPT` is true.
void writeSettings(Package& package);

// Checks letters.tsv, which has the mail that the game service sends to players. It writes nothing, since the service
// reads the table itself.
void checkLetters(Package& package);

}  // namespace pack
