#include "pack/sound/Master.h"

#include <algorithm>
#include <cmath>

namespace pack::sound {
namespace {

constexpr double kPeak = .5;  // no sample is louder: music and an effect together never clip
constexpr int kFade = 441;

// K-weighting for 44100 samples a second: b0 b1 b2 a1 a2.
constexpr double kWeighting[2][5] = {
    {1.5308412300503478, -2.6509799951547297, 1.169079079921587, -1.6636551132560204, .7125954280732254},
    {1, -2, 1, -1.9891696736297957, .9891990357870394}};

double loudness(const Sides& sides, int window) {
  const std::size_t size = sides[0].size();
  Samples sums(size + 1);  // energy up to each sample; a single side plays on both speakers
  for (const Samples& side : sides) {
    double state[2][2] = {}, energy = 0;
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
      sums[i + 1] += energy += x * x * 2 / double(sides.size());
    }
  }
  double best = 0;
  for (std::size_t i = 0; i < size; i += 441) best = std::max(best, sums[std::min(i + window, size)] - sums[i]);
  return 10 * std::log10(best / window) - .691;
}

}  // namespace

Sides room(const Samples& samples, const Samples& before) {
  static constexpr int kSizes[8] = {601, 743, 907, 1049, 1231, 1427, 1613, 1847};
  Samples lines[8];
  for (int i = 0; i < 8; ++i) lines[i].resize(kSizes[i]);
  double damped[8] = {};
  int places[8] = {};
  Sides sides(2, Samples(samples.size()));
  for (std::size_t i = 0; i < before.size() + samples.size(); ++i) {
    double shared = 0;
    for (int line = 0; line < 8; ++line) shared += damped[line] += .55 * (lines[line][places[line]] - damped[line]);
    const double x = i < before.size() ? before[i] : samples[i - before.size()];
    for (int line = 0; line < 8; ++line) {
      lines[line][places[line]] = x + .75 * (damped[line] - shared / 4);
      if (++places[line] == kSizes[line]) places[line] = 0;
    }
    if (i < before.size()) continue;
    sides[0][i - before.size()] = damped[0] - damped[2] + damped[4] - damped[6];
    sides[1][i - before.size()] = damped[1] - damped[3] + damped[5] - damped[7];
  }
  return sides;
}

void finish(Sides& sides, double loud, int window, bool loop) {
  double peak = 0;
  for (auto& side : sides)
    for (double x : side) peak = std::max(peak, std::abs(x));
  if (!loop) {
    std::size_t last = 0;
    for (auto& side : sides)
      for (std::size_t i = last; i < side.size(); ++i)
        if (std::abs(side[i]) > peak / 1000) last = i;
    for (auto& side : sides) {
      side.resize(std::min(side.size(), last + kFade));
      for (std::size_t i = last; i < side.size(); ++i) side[i] *= 1 - rise(double(i - last) / kFade);
    }
  }
  const double gain = std::min(std::pow(10, (loud - loudness(sides, window)) / 20), kPeak / peak);
  for (auto& side : sides)
    for (double& x : side) x *= gain;
}

}  // namespace pack::sound
