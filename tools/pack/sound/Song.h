#pragma once
// Lets music be written and changed as text.
#include "pack/sound/Score.h"

namespace pack::sound {

// Reads a song from the text of its .song file. content/sound/sound.md explains the format.
Score readSong(std::string_view text, const Band& band);

}  // namespace pack::sound
