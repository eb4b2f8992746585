#pragma once
#include "pack/Package.h"

namespace pack {

// Finds what the program or a table asks for by name and the finished package does not have.
void checkReferences(Package& package);

}  // namespace pack
