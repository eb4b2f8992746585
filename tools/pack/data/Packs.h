#pragma once
#include "pack/Package.h"

namespace pack {

// What can be downloaded lies in the package, too, at the path where a download would put it. Each language
// has a marker that says which edition is installed.
void writeMarkers(Package& package);

// Writes every pack of a finished package as an archive with its marker, for a server to give out.
void servePacks(const fs::path& package, const fs::path& folder);

}  // namespace pack
