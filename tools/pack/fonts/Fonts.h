#pragma once
// The typefaces of the game, cut down to the characters that its texts use, and the descriptions of its fonts.
#include "pack/Package.h"

namespace pack {

void writeFonts(Package& package);

}  // namespace pack
