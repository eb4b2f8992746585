#pragma once
// For animations that fill the whole screen. MovieFile.cpp describes their format.
#include "pack/figures/Moves.h"
#include "pack/figures/Symbols.h"

namespace pack {

// Writes the opening movie, and the small animation that is shown while the program starts.
void writeMovies(Package& package, const Symbols& symbols, const MoveTables& tables);

}  // namespace pack
