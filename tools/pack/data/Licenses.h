#pragma once
// Copies the license notices of the fonts, instruments and libraries that the game contains. They must be distributed
// with it.
#include "pack/Package.h"

namespace pack {

void writeLicenses(Package& package);

}  // namespace pack
