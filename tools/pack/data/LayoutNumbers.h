#pragma once
#include "pack/Package.h"

namespace pack {

// Writes layoutArg.xml for each language. It has positions and sizes of some texts, which are taken from the drawings.
// The game prefers them to those of the drawing, so that a language can have its own.
// This step reads the positions that the step "screens" has written, and adds the names of these numbers to them.
void writeLayoutNumbers(Package& package);

}  // namespace pack
