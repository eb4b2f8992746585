#pragma once
#include "pack/sound/Score.h"

namespace pack::sound {

// Reads a song as it is written: tracks, chords, parts in bars, and the order in which the parts are played.
Score readSong(std::string_view text, const Band& band);

}  // namespace pack::sound
