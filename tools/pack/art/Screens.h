#pragma once
// Compiles the drawings of all screens into atlases, layout files, and lists with the positions of all parts.
#include "pack/Package.h"

namespace pack {

void writeScreens(Package& package);

}  // namespace pack
