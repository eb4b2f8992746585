#pragma once
// Compiles the lessons in content/guide.
#include "pack/Package.h"

namespace pack {

// Writes the guide scripts in every language: replaces text keys with the texts, and removes comments.
void writeGuides(Package& package);

}  // namespace pack
