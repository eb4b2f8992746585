#pragma once
#include "pack/sound/Score.h"

namespace pack::sound {

constexpr int kRate = 44100;

using Samples = std::vector<float>;
using Sides = std::vector<Samples>;  // one, or left and right

constexpr double kRings = 4000;  // ms that the last notes of a song may last

// Plays a score on recorded instruments, the same each time to the bit. May run on every processor at once.
// What rings past the end of an endless song is there at its beginning: its last seconds are played before it, too.
Sides play(const Score& score);

}  // namespace pack::sound
