#pragma once
// Writes the game's typefaces, some of them reduced to the characters that its texts use, and the descriptions of its
// fonts.
#include "pack/Package.h"

namespace pack {

void writeFonts(Package& package);

}  // namespace pack
