#pragma once
// Turns written music and effects into sound.
#include "pack/sound/Score.h"

namespace pack::sound {

constexpr int kRate = 44100;  // samples per second

using Samples = std::vector<float>;
using Channels = std::vector<Samples>;  // one channel, or left and right

constexpr double kRingOutMs = 4000;  // ms after the end of a song in which its last notes fade away

// Renders a score with recorded instruments, for at most 256 musicians. The same score always gives exactly the same
// samples. Threads may call it at the same time.
//
// The result of an endless song begins with a copy of its end, up to `kRingOutMs` ms long. So notes that still ring at
// the end of the song are also heard at its beginning.
Channels play(const Score& score);

}  // namespace pack::sound
