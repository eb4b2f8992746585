#pragma once
// Drawings of screens → atlases, language overlays, layout files, and the places of everything on them.
#include "pack/Package.h"

namespace pack {

void writeScreens(Package& package);

}  // namespace pack
