#pragma once
// Mistakes in the drawings, each named with its line, and a last look at what the package holds.
#include "pack/art/Drawings.h"

namespace pack {

// References, names and texts of every drawing.
void checkDrawings(Package& package, const Drawings& drawings);

// All art that the program asks for by name or number.
void checkArt(Package& package);

}  // namespace pack
