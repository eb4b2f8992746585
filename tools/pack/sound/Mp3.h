#pragma once
#include "base/Bytes.h"
#include "pack/sound/Master.h"

namespace pack::sound {

// Notes in the file how much silence the encoder adds at both ends, so that a player can cut it.
base::Bytes encodeMp3(const Sides& sides);

}  // namespace pack::sound
