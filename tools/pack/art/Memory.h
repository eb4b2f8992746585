#pragma once
#include "pack/Package.h"

namespace pack {

// Says what the textures of a battle take on the device, and refuses more than a small device has for them.
void checkMemory(Package& package);

}  // namespace pack
