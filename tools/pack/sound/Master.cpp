#include "pack/sound/Master.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "base/Numbers.h"

namespace pack::sound {
namespace {

constexpr double kMaxAmplitude = .5;               // low enough that music and an effect together never clip
constexpr std::size_t kStepSamples = kRate / 100;  // samples in 10 ms

// The two filters of K-weighting for 44100 samples per second: b0 b1 b2 a1 a2.
constexpr double kWeighting[2][5] = {
    {1.5308412300503478, -2.6509799951547297, 1.169079079921587, -1.6636551132560204, .7125954280732254},
    {1, -2, 1, -1.9891696736297957, .9891990357870394}};

double peakOf(const Channels& channels) {
  double peak = 0;
  for (auto& channel : channels)
    for (double x : channel) peak = std::max(peak, std::abs(x));
  return peak;
}

// Removes the inaudible end of a sound. Fades out the rest, starting at the sample `from`, but at least during its last
// 10 ms.
void fade(Channels& channels, std::size_t from) {
  const double quiet = peakOf(channels) / 1000;
  std::size_t end = 0;
  for (auto& channel : channels)
    for (std::size_t i = end; i < channel.size(); ++i)
      if (std::abs(channel[i]) > quiet) end = i + 1;
  from = std::min(from, end - std::min(end, kStepSamples));
  for (auto& channel : channels) {
    channel.resize(end);
    for (std::size_t i = from; i < end; ++i)
      channel[i] *= float((1 + std::cos(base::kPi * double(i - from) / double(end - from))) / 2);
  }
}

void setLoudness(Channels& channels, double targetLoudness, int window) {
  const double gain =
      std::min(std::pow(10, (targetLoudness - loudness(channels, window)) / 20), kMaxAmplitude / peakOf(channels));
  for (auto& channel : channels)
    for (float& x : channel) x = float(x * gain);
}

std::size_t samplesOf(double ms) { return std::size_t(std::lround(ms * kRate / 1000)); }

}  // namespace

double loudness(const Channels& channels, int window) {
  const std::size_t size = channels[0].size(), steps = std::size_t(window) / 10;
  // The energy of each step of 10 ms. A mono channel counts twice, because both speakers play it.
  std::vector<double> energy(size / kStepSamples + 1 + steps);
  for (const Samples& channel : channels) {
    double state[2][2] = {};
    for (std::size_t i = 0; i < size; ++i) {
      double x = channel[i];
      for (int stage = 0; stage < 2; ++stage) {
        auto& [b0, b1, b2, a1, a2] = kWeighting[stage];
        auto& [s1, s2] = state[stage];
        const double y = b0 * x + s1;
        s1 = b1 * x - a1 * y + s2;
        s2 = b2 * x - a2 * y;
        x = y;
      }
      energy[i / kStepSamples] += x * x * 2 / double(channels.size());
    }
  }
  double loudest = 0;
  for (auto first = energy.begin(), last = first + std::ptrdiff_t(steps); last != energy.end(); ++first, ++last)
    loudest = std::max(loudest, std::accumulate(first, last, 0.));
  return 10 * std::log10(loudest / double(steps * kStepSamples)) - .691;
}

Channels finishEffect(const Score& score, const Channels& played, double begin) {
  const std::size_t from = samplesOf(begin);
  Channels channels(1, Samples(samplesOf(score.length)));
  for (std::size_t i = 0; i < channels[0].size(); ++i) channels[0][i] = (played[0][from + i] + played[1][from + i]) / 2;
  fade(channels, channels[0].size() / 2);
  setLoudness(channels, score.targetLoudness, kEffectWindow);
  return channels;
}

Channels finishSong(const Score& score, Channels channels) {
  if (score.endless) {
    // `play` has put the end of the song before its beginning. Blend the last 10 ms into the 10 ms before the
    // beginning, so that the loop has no audible seam.
    const std::size_t begin = samplesOf(std::min(kRingOutMs, score.length)), end = begin + samplesOf(score.length);
    for (Samples& channel : channels) {
      for (std::size_t i = 1; i <= kStepSamples; ++i)
        channel[end - i] += (channel[begin - i] - channel[end - i]) * (1 - float(i - 1) / kStepSamples);
      channel.resize(end);
      channel.erase(channel.begin(), channel.begin() + std::ptrdiff_t(begin));
    }
  } else {
    fade(channels, channels[0].size());
  }
  setLoudness(channels, score.targetLoudness, kSongWindow);
  return channels;
}

}  // namespace pack::sound
