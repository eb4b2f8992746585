#pragma once
// The last step for every sound, which makes it small enough for the package.
#include "base/Bytes.h"
#include "pack/sound/Master.h"

namespace pack::sound {

// Encodes a sound as MP3. The encoder adds silence at both ends; the file says how much, so that the game can cut it
// off.
base::Bytes encodeMp3(const Channels& channels);

}  // namespace pack::sound
