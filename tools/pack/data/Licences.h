#pragma once
// Copies the license notices of the fonts, instruments and libraries that the game contains. They must be distributed
// with it.
#include "pack/Package.h"

namespace pack {

void writeLicences(Package& package);

}  // namespace pack
