/*
 * Synthesizes notes from text descriptions. Each line of a voice becomes a layer, whose
 * constructor checks the words and stores the settings; playing doesn't change them, so one layer
 * can serve many notes. A layer renders in chunks of kStep samples: a wave table or noise gives
 * the raw samples, an optional filter shapes them, and the envelope scales them. Phase, filter
 * state and level are carried from chunk to chunk, so that the sound has no breaks at the borders.
 */
#include "pack/sound/Voice.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "pack/Mistake.h"

namespace pack::sound {
namespace {

constexpr int kTable = 4096;
constexpr double kTurn = 2 * std::numbers::pi;

// One cycle, of equal energy for each set of overtones. A point more than the cycle needs, since the rest of
// a division by 1 may round up to 1.
std::vector<double> waveOf(const std::vector<double>& overtones) {
  // The mean square of a sum of sines is half the sum of their squared strengths. Dividing by the
  // root of that sum makes it one half for every wave, so changing the source hardly changes the
  // loudness.
  double energy = 0;
  for (double strength : overtones) energy += strength * strength;
  std::vector<double> table(kTable + 2);
  for (int i = 0; i < kTable + 2; ++i) {
    for (std::size_t n = 0; n < overtones.size(); ++n)
      table[i] += overtones[n] * std::sin(kTurn * double(n + 1) * i / kTable);
    table[i] /= std::sqrt(energy);
  }
  return table;
}

const std::map<std::string, std::vector<double>>& waves() {
  // Built once, at the first call, and never changed afterwards. Layers keep pointers to these
  // tables, which therefore stay valid when a layer is copied.
  static const std::map<std::string, std::vector<double>> all = {
      {"sine", waveOf({1})},
      {"round", waveOf({1, .3, .12, .05})},
      {"hollow", waveOf({1, .05, .6, .05, .35, .05, .2, .04, .12, .03, .06})},
      {"nasal", waveOf({.5, .8, 1, .8, .5, .3, .2, .12, .08, .05})},
      {"bright",
       waveOf({1, 1 / 2., 1 / 3., 1 / 4., 1 / 5., 1 / 6., 1 / 7., 1 / 8., 1 / 9., 1 / 10., 1 / 11., 1 / 12.})},
  };
  return all;
}

}  // namespace

bool isSource(const std::string& word) { return word == "noise" || waves().count(word); }

Layer::Layer(const Line& line, double loudness) : pitch_(Glide::frequency("1x", line.number)) {
  const auto& words = line.words;
  if (!isSource(words[0])) throw Mistake(line.number, "unknown source \"" + words[0] + "\"");
  if (words[0] != "noise") wave_ = &waves().at(words[0]);
  for (std::size_t i = 1; i < words.size(); i += 2) {
    const std::string& key = words[i];
    if (i + 1 == words.size()) throw Mistake(line.number, "\"" + key + "\" needs a value");
    const std::string& value = words[i + 1];
    const auto parts = split(value, ',');
    if (key == "pitch") {
      pitch_ = Glide::frequency(value, line.number);
    } else if (key == "low" || key == "band" || key == "high") {
      filter_ = key == "low" ? Filter::Low : key == "band" ? Filter::Band : Filter::High;
      cutoff_ = Glide::frequency(value, line.number);
    } else if (key == "fm" && parts.size() == 2) {
      ratio_ = numberOf(parts[0], line.number);
      depth_ = Glide::number(parts[1], line.number);
    } else if (key == "vibrato" && parts.size() == 3) {
      // The order is cents, Hz and delay in ms, as step() reads them.
      for (int part = 0; part < 3; ++part) vibrato_[part] = numberOf(parts[part], line.number);
    } else {
      // A line made of this one pair lets readOptions check the name and the number. An "fm" or
      // "vibrato" with the wrong number of parts also ends up here and is rejected as an unknown
      // word.
      readOptions(
          {line.number, {key, value}}, 0,
          {{"at", &at},
           {"gain", &gain_},
           {"attack", &attack_},
           {"hold", &hold_},
           {"decay", &decay_},
           {"sustain", &sustain_},
           {"release", &release_},
           {"q", &q_}});
    }
  }
  // All four are used as divisors, in envelope() and filter().
  if (std::min({attack_, decay_, release_, q_}) <= 0)
    throw Mistake(line.number, "attack, decay, release and q lie above 0");
  // Comes after the options, since "gain" overwrites gain_. A layer gain of .5 in a voice with
  // gain 2 gives 1.
  gain_ *= loudness;
}

double Layer::envelope(double ms, double gate) const {
  double level = rise(ms / attack_);
  if (ms > attack_ + hold_) level = sustain_ + (1 - sustain_) * fall((ms - attack_ - hold_) / decay_);
  // The release scales the level that the earlier stages give at this time, so a note let go
  // during its attack doesn't jump to full level first.
  return ms > gate ? level * fall((ms - gate) / release_) : level;
}

double Layer::step(double ms, double note) const {
  double pitch = pitch_.at(ms, note);
  // The vibrato grows to its full depth within 200 ms after its delay. With 20 cents, 5 Hz and 300
  // ms, at 350 ms a quarter of the depth is reached and the sine is 1, so the pitch rises by 5
  // cents, or 5/1200 octave.
  if (vibrato_[0]) {
    const double seconds = std::max(0.0, ms - vibrato_[2]) / 1000;
    pitch += vibrato_[0] / 1200 * std::min(1.0, seconds * 5) * std::sin(kTurn * vibrato_[1] * seconds);
  }
  return std::exp2(pitch) / kRate;
}

void Layer::tone(Chunk& samples, double phase, double step, double ms, double note) const {
  // The depth is given in radians, but phases here count cycles.
  const double turn = kTurn * ratio_, depth = ratio_ ? depth_.at(ms, note) / kTurn : 0;
  for (int i = 0; i < kStep; ++i) {
    double p = phase + step * i;
    // The phase must come in with its whole cycles. With a ratio of 1.5, dropping one cycle would
    // shift the modulating sine by half a turn, which would click.
    if (ratio_) p += depth * std::sin(turn * p);
    p = (p - std::floor(p)) * kTable;
    const int point = int(p);
    const double* wave = wave_->data() + point;
    samples[i] = wave[0] + (p - point) * (wave[1] - wave[0]);
  }
}

void Layer::filter(Chunk& samples, double (&state)[2], double cutoff) const {
  // The limit keeps the cutoff below half the sample rate, where the tangent would grow without
  // bound.
  const double g = std::tan(std::numbers::pi * std::min(cutoff, 20000.0) / kRate), k = 1 / q_;
  const double scale = 1 / (1 + g * (g + k));
  for (double& x : samples) {
    const double band = (state[0] + g * (x - state[1])) * scale;
    const double low = state[1] + g * band;
    state[0] = 2 * band - state[0];
    state[1] = 2 * low - state[1];
    x = filter_ == Filter::Low ? low : filter_ == Filter::Band ? k * band : x - k * band - low;
  }
}

Samples Layer::play(double note, double gate) const {
  double end = gate + release_;
  // Without sustain, nothing is left to hear after the decay, however long the note is held. With
  // the default times and a gate of 500 ms, the end moves from 560 to 202 ms, which makes 279
  // chunks.
  if (!sustain_) end = std::min(end, attack_ + hold_ + decay_);
  const int chunks = int(std::ceil(end / kStepMs));
  Samples out(std::size_t(chunks) * kStep);
  double phase = 0, state[2] = {0, 0}, level = envelope(0, gate);
  // The same seed for each note makes the noise, and so the rendered sound, repeatable.
  std::uint32_t seed = 1;
  Chunk samples;
  for (int chunk = 0; chunk < chunks; ++chunk) {
    const double ms = chunk * kStepMs;
    if (wave_) {
      const double cycles = step(ms, note);
      tone(samples, phase, cycles, ms, note);
      phase += cycles * kStep;
    } else {
      for (double& x : samples) x = (seed = seed * 1664525 + 1013904223) / 2147483648.0 - 1;
    }
    if (filter_ != Filter::None) filter(samples, state, std::exp2(cutoff_.at(ms, note)));
    const double target = envelope(ms + kStepMs, gate);
    // Moves the level in a straight line, since a jump every 32 samples would be audible. The last
    // sample stops one step short of the target, with which the next chunk begins.
    for (int i = 0; i < kStep; ++i)
      out[std::size_t(chunk) * kStep + i] = gain_ * samples[i] * (level + (target - level) * i / kStep);
    level = target;
  }
  return out;
}

Band readBand(std::string_view text) {
  Band band;
  for (const Block& block : readBlocks(text)) {
    double gain = 1;
    readOptions(block.head, 1, {{"gain", &gain}});
    Voice& voice = band[block.head.words[0]];
    if (!voice.empty()) throw Mistake(block.head.number, "a second voice named \"" + block.head.words[0] + "\"");
    for (const Line& line : block.lines) voice.emplace_back(line, gain);
  }
  return band;
}

Samples playVoice(const Voice& voice, double note, double gate) {
  Samples out;
  for (const Layer& layer : voice) add(out, layer.at, layer.play(note, gate));
  return out;
}

void add(Samples& target, double ms, const Samples& samples, double gain, bool loop) {
  // A silent sound doesn't lengthen the target either.
  if (!gain) return;
  std::size_t place = std::size_t(samplesOf(ms));
  if (!loop && target.size() < place + samples.size()) target.resize(place + samples.size());
  for (double sample : samples) {
    // In a loop the target keeps its length. With 100 samples, place 250 becomes 50, and a long
    // sound may wrap several times.
    if (loop && place >= target.size()) place %= target.size();
    target[place++] += gain * sample;
  }
}

}  // namespace pack::sound
