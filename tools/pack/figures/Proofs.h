#pragma once
// Pictures for those who draw: what the game will show, straight from the sources, without packing.
#include <string>
#include <vector>

#include "pack/Package.h"

namespace pack {

struct Proof {
  fs::path file;                  // the PNG to be written
  std::vector<std::string> what;  // see kProofHelp
  std::string language = "en", state;
};

inline constexpr const char* kProofHelp =
    "pack --frame CONTENT FILE.png WHAT…    one picture, WHAT being\n"
    "                  screens/FormLogin.svg   a drawing below content/art\n"
    "                  12.5                    the opening movie after so many seconds\n"
    "pack --strip CONTENT FILE.png WHAT…    pictures side by side, WHAT being\n"
    "                  unit-2 attack           a figure's action, its blow on yellow\n"
    "                  3 8                     the opening movie from one second to another\n"
    "    both take --lang cn and, for drawings with states, --state open\n";

// False, with the reason said, when there is no such thing.
bool writeFrame(Package& package, const Proof& proof);
bool writeStrip(Package& package, const Proof& proof);

}  // namespace pack
