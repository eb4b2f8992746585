#pragma once
// Draws the pictures of all screens and writes them to the package. Pictures without text go into atlases that all
// languages share, and pictures with text into atlases for each language. Help pages and promotions have complete
// atlases for each language, and some pictures are single files.
#include "pack/art/ScreenReader.h"

namespace pack {

void writeAtlases(Package& package, const Drawings& drawings, const Atlases& atlases);

}  // namespace pack
