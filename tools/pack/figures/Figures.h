#pragma once
// Compiles everything that moves: frame animations of units, gems and effects, skeletons, particles and movies. Also
// draws the icon of the game's window.
#include "pack/Package.h"

namespace pack {

void writeFigures(Package& package);

}  // namespace pack
