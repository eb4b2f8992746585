#pragma once
#include "pack/Package.h"

namespace pack {

// The numbers by which screens place and size their words, read off the drawings. Needs the places that the
// screens' step has written.
void writeLayoutNumbers(Package& package);

}  // namespace pack
