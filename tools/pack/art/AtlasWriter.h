#pragma once
// Draws the pictures of all screens and writes them to the package. Pictures without text go into atlases that all
// languages share, and pictures with text into atlases for each language. Some are written as single files.
#include "pack/art/ScreenReader.h"

namespace pack {

void writeAtlases(Package& package, const Drawings& drawings, const Atlases& atlases);

}  // namespace pack
