#pragma once
// Notices that have to go with the game, of what others have made and it holds.
#include "pack/Package.h"

namespace pack {

void writeLicences(Package& package);

}  // namespace pack
