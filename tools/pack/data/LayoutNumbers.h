#pragma once
// For languages whose texts need another layout than the drawings have.
#include "pack/Package.h"

namespace pack {

// Writes layoutArg.xml for each language. It has positions and sizes that the game uses instead of those in the
// drawings, so that a language could have its own. Today, all languages have the values of the drawings.
//
// The step "screens" must run before this one, since it writes the positions of all parts. This step reads them, and
// adds a line for each number in layoutArg.xml.
void writeLayoutNumbers(Package& package);

}  // namespace pack
