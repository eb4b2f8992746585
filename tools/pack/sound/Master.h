#pragma once
// What happens to a sound as a whole: the room, the loudness, the end.
#include <vector>

#include "pack/sound/Voice.h"

namespace pack::sound {

using Sides = std::vector<Samples>;  // one, or left and right

// Eight echoes that feed each other. They may have heard something before.
Sides room(const Samples& samples, const Samples& before = {});

// Ends a sound soon after the last that can be heard of it, and brings the whole to its loudness in dB,
// measured in the loudest window of so many samples.
void finish(Sides& sides, double loud, int window, bool loop = false);

}  // namespace pack::sound
