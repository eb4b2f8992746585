#pragma once
#include "engine/resources/Drawing.h"

namespace common {

// The lettered name of a challenge or a score board, in the middle of its place, as soon as it is there.
void addModeName(
    const base::Life& life, platform::Container& into, const resources::Drawing& drawing, const char* place, int mode);

}  // namespace common
