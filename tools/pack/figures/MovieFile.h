#pragma once
#include "pack/figures/Moves.h"
#include "pack/figures/Sheets.h"

namespace pack {

// The opening movie and the small one that turns while the program starts.
void writeMovies(Package& package, const Sheets& sheets, const Tables& tables);

}  // namespace pack
