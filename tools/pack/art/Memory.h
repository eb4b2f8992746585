#pragma once
// Keeps new drawings from making battles too large for small devices.
#include "pack/Package.h"

namespace pack {

// Prints how much memory the textures of a battle need. Reports an error if a small device doesn't have that much.
void checkMemory(Package& package);

}  // namespace pack
