#pragma once
// Judges what a lesson shows, while somebody plays it: can its pupil see what he is told to use, and does the swap make
// what the lesson says, whatever has been dealt?
#include <string>

#include "rules/board/Patterns.h"

namespace drive {

// Each of these functions answers with what is wrong, or with an empty text.

// Dialog and speakers leave the holes of the dark cover free.
std::string coveredHole();

// The hole lies over what the comment behind it names: "// over: cells 1,4 2,4", or parts of the battle's drawing.
std::string misplacedHole(int script);

// The script promises in a comment behind its hole: "// over: cells 1,4 2,4 make three". Or four, corner, two (lines),
// pair (of special cells), or match (any). Tried on a thousand deals of the level's opening board.
std::string brokenPromise(int script, int level, const board::Move& swap);

}  // namespace drive
