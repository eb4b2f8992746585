#pragma once
#include "pack/Package.h"

namespace pack {

// The numbers by which a language can place and size its words, read off the drawings. Needs the places that the
// screens' step has written, and names the numbers there.
void writeLayoutNumbers(Package& package);

}  // namespace pack
