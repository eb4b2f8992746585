#include "pack/sound/Master.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "base/Numbers.h"

namespace pack::sound {
namespace {

constexpr double kPeak = .5;                // highest amplitude, so that music and an effect together never clip
constexpr std::size_t kStep = kRate / 100;  // samples in 10 ms

// The two filters of K-weighting for 44100 samples per second: b0 b1 b2 a1 a2.
constexpr double kWeighting[2][5] = {
    {1.5308412300503478, -2.6509799951547297, 1.169079079921587, -1.6636551132560204, .7125954280732254},
    {1, -2, 1, -1.9891696736297957, .9891990357870394}};

double peakOf(const Sides& sides) {
  double peak = 0;
  for (auto& side : sides)
    for (double x : side) peak = std::max(peak, std::abs(x));
  return peak;
}

// Removes the inaudible end of a sound, and fades it out, starting at the sample `from`.
void fade(Sides& sides, std::size_t from) {
  const double quiet = peakOf(sides) / 1000;
  std::size_t end = 0;
  for (auto& side : sides)
    for (std::size_t i = end; i < side.size(); ++i)
      if (std::abs(side[i]) > quiet) end = i + 1;
  from = std::min(from, end - std::min(end, kStep));
  for (auto& side : sides) {
    side.resize(end);
    for (std::size_t i = from; i < end; ++i)
      side[i] *= float((1 + std::cos(base::kPi * double(i - from) / double(end - from))) / 2);
  }
}

void level(Sides& sides, double loud, int window) {
  const double gain = std::min(std::pow(10, (loud - loudness(sides, window)) / 20), kPeak / peakOf(sides));
  for (auto& side : sides)
    for (float& x : side) x = float(x * gain);
}

std::size_t samplesOf(double ms) { return std::size_t(std::lround(ms * kRate / 1000)); }

}  // namespace

double loudness(const Sides& sides, int window) {
  const std::size_t size = sides[0].size(), steps = std::size_t(window) / 10;
  std::vector<double> energy(size / kStep + 1 + steps);  // of each step; mono counts twice, for both speakers
  for (const Samples& side : sides) {
    double state[2][2] = {};
    for (std::size_t i = 0; i < size; ++i) {
      double x = side[i];
      for (int stage = 0; stage < 2; ++stage) {
        auto& [b0, b1, b2, a1, a2] = kWeighting[stage];
        auto& [s1, s2] = state[stage];
        const double y = b0 * x + s1;
        s1 = b1 * x - a1 * y + s2;
        s2 = b2 * x - a2 * y;
        x = y;
      }
      energy[i / kStep] += x * x * 2 / double(sides.size());
    }
  }
  double best = 0;
  for (auto first = energy.begin(), last = first + std::ptrdiff_t(steps); last != energy.end(); ++first, ++last)
    best = std::max(best, std::accumulate(first, last, 0.));
  return 10 * std::log10(best / double(steps * kStep)) - .691;
}

Sides finishEffect(const Score& score, const Sides& played, double begin) {
  const std::size_t from = samplesOf(begin);
  Sides sides(1, Samples(samplesOf(score.length)));
  for (std::size_t i = 0; i < sides[0].size(); ++i) sides[0][i] = (played[0][from + i] + played[1][from + i]) / 2;
  fade(sides, sides[0].size() / 2);
  level(sides, score.loud, kEffectWindow);
  return sides;
}

Sides finishSong(const Score& score, Sides sides) {
  if (score.endless) {
    // `play` has put the end of the song before its beginning. Blend the last 10 ms into the 10 ms before the
    // beginning, so that the loop has no audible seam.
    const std::size_t begin = samplesOf(std::min(kRings, score.length)), end = begin + samplesOf(score.length);
    for (Samples& side : sides) {
      for (std::size_t i = 1; i <= kStep; ++i)
        side[end - i] += (side[begin - i] - side[end - i]) * (1 - float(i - 1) / kStep);
      side.resize(end);
      side.erase(side.begin(), side.begin() + std::ptrdiff_t(begin));
    }
  } else {
    fade(sides, sides[0].size());
  }
  level(sides, score.loud, kSongWindow);
  return sides;
}

}  // namespace pack::sound
