#pragma once
#include "pack/Package.h"

namespace pack {

// Reports texts that the game doesn't know, table cells that refer to missing icons, pictures or help pages, and
// numbered pictures that screens need but the package lacks.
void checkReferences(Package& package);

}  // namespace pack
