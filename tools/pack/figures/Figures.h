#pragma once
// All that moves: fighters on the lane, cells, effects, figures in parts, particles and movies.
#include "pack/Package.h"

namespace pack {

void writeFigures(Package& package);

}  // namespace pack
