#pragma once
// Finds mistakes in movements that are easy to miss when watching them.
#include "pack/figures/Moves.h"
#include "pack/figures/Symbols.h"

namespace pack {

// Reports errors in the movement tables: parts and looks that the drawing lacks, attacks that hit too early or too
// late, drawings with parts but no movements, and animations that don't fit the attack delay or speed in units.tsv.
void checkMoves(Package& package, const Symbols& symbols, const MoveTables& tables);

}  // namespace pack
