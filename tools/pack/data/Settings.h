#pragma once
#include "pack/Package.h"

namespace pack {

// The configuration files; the dynamic one is enciphered when the static one says so.
void writeSettings(Package& package);

}  // namespace pack
