#pragma once
// Draws the pictures of screens and writes them: atlases with an overlay for each language, or files of their
// own.
#include "pack/art/ScreenReader.h"

namespace pack {

void writeAtlases(Package& package, const Drawings& drawings, const Atlases& atlases);

}  // namespace pack
