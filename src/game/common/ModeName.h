#pragma once
// For screens that all challenges or rankings share, and that differ only in this name.
#include "engine/resources/Drawing.h"

namespace common {

// Adds the name of a challenge or a ranking, which is an image. It appears in the middle of its place once it is
// loaded.
void addModeName(
    const base::Life& life, platform::Container& into, const resources::Drawing& drawing, const char* place, int mode);

}  // namespace common
