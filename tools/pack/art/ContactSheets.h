#pragma once
// Pictures of everything in a finished package, with the names of their slots: to look at, not to ship.
#include "pack/Package.h"

namespace pack {

// One PNG for each atlas and picture file below `package`, into `folder`.
void writeContactSheets(const fs::path& package, const fs::path& folder);

}  // namespace pack
