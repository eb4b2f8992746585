#pragma once
#include "pack/Package.h"

namespace pack {

// Reports tables that refer to missing texts, icons or pictures, and numbered pictures that screens need but the
// package lacks.
void checkReferences(Package& package);

}  // namespace pack
