#pragma once
// What happens to a sound as a whole: its length, its ends, its loudness.
#include "pack/sound/Orchestra.h"

namespace pack::sound {

Sides finishEffect(const Score& score, const Sides& played, double begin);  // one side; `begin` in ms
Sides finishSong(const Score& score, Sides played);

// In dB, in the loudest window of so many ms, weighted as the ear hears.
constexpr int kEffectWindow = 200, kSongWindow = 3000;
double loudness(const Sides& sides, int window);

}  // namespace pack::sound
