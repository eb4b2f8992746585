#pragma once
#include "pack/Package.h"

namespace pack {

// Prints how much memory the textures of a battle need. If it is more than a small device has, that is an error.
void checkMemory(Package& package);

}  // namespace pack
