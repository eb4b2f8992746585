#pragma once
// Finishes a sound that `play` has rendered: cuts it to its length, fades out its end or closes its loop, and sets its
// loudness.
#include "pack/sound/Orchestra.h"

namespace pack::sound {

// Finishes the effect that begins at `begin` ms of `played`. The result has one channel.
Channels finishEffect(const Score& score, const Channels& played, double begin);
Channels finishSong(const Score& score, Channels played);

// Returns the loudness of the loudest moment, in dB. A moment lasts `window` ms. The loudness is K-weighted, which
// imitates human hearing.
constexpr int kEffectWindow = 200, kSongWindow = 3000;
double loudness(const Channels& channels, int window);

}  // namespace pack::sound
