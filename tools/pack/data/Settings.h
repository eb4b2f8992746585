#pragma once
// For the tables with which operators configure the game and write to its players.
#include "pack/Package.h"

namespace pack {

// Writes the configuration files. dynamic.xml is encrypted if the setting `IS_DYNAMIC_ENCRYPT` is true. Its name is
// then dynamic_enc.xml.
void writeSettings(Package& package);

// Checks letters.tsv, which has the news and mail that the game service sends to players. This step writes no file,
// since the service reads the table itself.
void checkLetters(Package& package);

}  // namespace pack
