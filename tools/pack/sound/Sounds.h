#pragma once
// Renders the effects and songs of the content to sound files.
#include "pack/Package.h"

namespace pack::sound {

void writeSounds(Package& package);

// Writes sounds as WAV files for listening, and prints the length of each, and the loudness of each track of a song.
// "!" marks a possible problem. `names` selects files by the end of their name, such as "title" or "bgs_btn_pressed".
// If it is empty, all are written.
void writeWavFiles(Package& package, const fs::path& folder, const std::vector<std::string>& names = {});

}  // namespace pack::sound
