#pragma once
// The synthesiser: a voice is one or more layers that sound together.
#include <array>
#include <map>
#include <string>
#include <vector>

#include "pack/sound/Glide.h"
#include "pack/sound/Text.h"

namespace pack::sound {

constexpr int kRate = 44100;
constexpr int kStep = 32;  // samples between two looks at the moving values
constexpr double kStepMs = kStep * 1000.0 / kRate;

using Samples = std::vector<double>;

inline int samplesOf(double ms) { return int(ms * kRate / 1000 + .5); }

class Layer {
 public:
  // A source and pairs of words.
  explicit Layer(const Line& line, double loudness = 1);

  // The samples of one note (octaves above 1 Hz) that is held for gate ms.
  Samples play(double note, double gate) const;
  double startPitch() const { return pitch_.start(); }

  double at = 0;  // ms

 private:
  enum class Filter { None, Low, Band, High };
  using Chunk = std::array<double, kStep>;

  double envelope(double ms, double gate) const;
  double step(double ms, double note) const;  // cycles a sample
  void tone(Chunk& samples, double phase, double step, double ms, double note) const;
  void filter(Chunk& samples, double (&state)[2], double cutoff) const;

  const std::vector<double>* wave_ = nullptr;  // none: noise
  double gain_ = 1, attack_ = 2, hold_ = 0, decay_ = 200, sustain_ = 0, release_ = 60, q_ = .7;
  Glide pitch_, cutoff_, depth_;
  Filter filter_ = Filter::None;
  double ratio_ = 0;               // of the frequency modulation; 0 for none
  double vibrato_[3] = {0, 0, 0};  // cents, Hz, ms before it begins
};

using Voice = std::vector<Layer>;
using Band = std::map<std::string, Voice>;

bool isSource(const std::string& word);
Band readBand(std::string_view text);
Samples playVoice(const Voice& voice, double note, double gate);

// Mixes samples into a target. What reaches past the end lengthens it, or goes on at the beginning.
void add(Samples& target, double ms, const Samples& samples, double gain = 1, bool loop = false);

}  // namespace pack::sound
