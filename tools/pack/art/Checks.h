#pragma once
// Checks the drawings, and the art in the finished package.
#include "pack/art/Drawings.h"

namespace pack {

// Reports wrong references, names and texts in all drawings.
void checkDrawings(Package& package, const Drawings& drawings);

// Reports art that the program can load, but that is missing from the package.
void checkArt(Package& package);

}  // namespace pack
