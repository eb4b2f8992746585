#pragma once
#include "pack/Package.h"

namespace pack {

// Writes layoutArg.xml for each language, with the positions and sizes of some texts. They are taken from the drawings,
// but the game prefers those in layoutArg.xml, so that a language can have its own.
//
// The step "screens" must run before this one, since it writes the positions of all parts. This step reads them, and
// adds a line for each position that has a number in layoutArg.xml.
void writeLayoutNumbers(Package& package);

}  // namespace pack
