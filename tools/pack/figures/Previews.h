#pragma once
// Previews for people who work on the drawings. They show what the game will show, without building the package.
#include <string>
#include <vector>

#include "pack/Package.h"

namespace pack {

struct Preview {
  fs::path file;                  // the PNG to write
  std::vector<std::string> what;  // what to draw: the arguments WHAT in `kPreviewHelp`
  std::string language = "en", state;
};

inline constexpr const char* kPreviewHelp =
    "pack --frame CONTENT FILE.png WHAT     draws one picture; WHAT is one of\n"
    "                  screens/FormLogin.svg   a drawing in content/art\n"
    "                  12.5                    the opening movie at this second\n"
    "pack --strip CONTENT FILE.png WHAT     draws pictures side by side; WHAT is one of\n"
    "                  unit-2 attack           an action of a figure; the hit has a yellow background\n"
    "                  3 8                     the opening movie from second 3 to second 8\n"
    "    Options of both: --lang cn for another language, --state open for a state of a drawing\n";

// Both return false if the preview can't be drawn, and print the reason.
bool writeFrame(Package& package, const Preview& preview);
bool writeStrip(Package& package, const Preview& preview);

}  // namespace pack
