#pragma once
#include "pack/figures/Moves.h"
#include "pack/figures/Symbols.h"

namespace pack {

// Reports errors in the movement tables: parts and looks that the drawing lacks, attacks that hit too early or too
// late, drawings with parts but no movements, and units whose attack delay or speed differs from units.tsv.
void checkMoves(Package& package, const Symbols& symbols, const MoveTables& tables);

}  // namespace pack
