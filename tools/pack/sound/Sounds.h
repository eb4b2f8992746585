#pragma once
// Effects and songs become the game's sound files.
#include "pack/Package.h"

namespace pack::sound {

void writeSounds(Package& package);

// All of them as WAV files, to listen to, with a line about each: "!" marks what needs a second look.
// All, or those whose names end so: "title", "bgs_btn_pressed".
void writeSamples(Package& package, const fs::path& folder, const std::vector<std::string>& names = {});

}  // namespace pack::sound
