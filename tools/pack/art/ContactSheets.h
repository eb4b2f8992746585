#pragma once
// Draws contact sheets: images that show every picture of a finished package with its name. They are only for looking
// at, and aren't part of the package.
#include "pack/Package.h"

namespace pack {

// Writes one PNG to `folder` for each atlas and each image file in `package`.
void writeContactSheets(const fs::path& package, const fs::path& folder);

}  // namespace pack
