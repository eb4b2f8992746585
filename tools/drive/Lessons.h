#pragma once
// Checks a lesson while a script plays it. A lesson darkens the screen with a mask, which has holes over the objects to
// use. Players must be able to see these objects. If the lesson asks for a swap, it must have the announced result on
// every random board.
#include <string>

#include "rules/board/Patterns.h"

namespace drive {

// Each of these functions returns an error message, or an empty string.

// Checks that the dialog and its speakers don't cover the holes in the lesson's mask.
std::string coveredHole();

// Checks the positions of the holes. In the guide script, a comment after a hole can name what must be inside: cells,
// as in "// over: cells 1,4 2,4", or parts of the battle's drawing.
std::string misplacedHole(int script);

// Checks the result of a swap. The comment after the hole announces it: "// over: cells 1,4 2,4 make three". Other
// results are "four", "corner", "two" (matches), "pair" (of special gems) and "match" (of any kind). The swap is tried
// on a thousand random opening boards of the level.
std::string wrongSwapResult(int script, int level, const board::Move& swap);

}  // namespace drive
