#pragma once
// Recipes and songs become the game's sound files.
#include "pack/Package.h"
#include "pack/sound/Master.h"

namespace pack::sound {

Sides renderEffect(const Block& recipe, const Band& band);
Sides renderSong(std::string_view text, const Band& band);

void writeSounds(Package& package);

}  // namespace pack::sound
