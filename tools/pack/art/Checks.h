#pragma once
// Checks the drawings, and the art in the finished package.
#include "pack/art/Drawings.h"

namespace pack {

// Reports wrong references, names and texts in all drawings.
void checkDrawings(Package& package, const Drawings& drawings);

// Reports pictures in the asset tables of the game that are missing from the package.
void checkArt(Package& package);

}  // namespace pack
