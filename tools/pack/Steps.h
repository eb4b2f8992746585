#pragma once
// Every step of the compiler, one line each.
#include "pack/Package.h"

namespace pack {

}  // namespace pack
