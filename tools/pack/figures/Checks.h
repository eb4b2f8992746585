#pragma once
#include "pack/figures/Moves.h"
#include "pack/figures/Sheets.h"

namespace pack {

// Parts and looks that no drawing has, blows at the wrong time, figures without moves, units whose numbers
// differ.
void checkMoves(Package& package, const Sheets& sheets, const Tables& tables);

}  // namespace pack
