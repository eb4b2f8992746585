#pragma once
#include "pack/Package.h"

namespace pack {

// The guide scripts in every language: keys in strings become texts, comments go.
void writeGuides(Package& package);

}  // namespace pack
