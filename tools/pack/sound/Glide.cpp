#include "pack/sound/Glide.h"

#include <cmath>
#include <numbers>
#include <string>

#include "pack/Mistake.h"
#include "pack/sound/Text.h"

namespace pack::sound {

double fall(double u) {
  static const double end = std::exp(-5.0);
  return u < 1 ? (std::exp(-5 * u) - end) / (1 - end) : 0;
}

double rise(double u) { return u < 1 ? (1 - std::cos(std::numbers::pi * u)) / 2 : 1; }

double notePitch(std::string_view name, int line) {
  static constexpr int kSemitones[] = {9, 11, 0, 2, 4, 5, 7};  // A to G
  const bool sign = name.size() == 3 && (name[1] == '#' || name[1] == 'b');
  if (name.size() != (sign ? 3u : 2u) || name[0] < 'A' || name[0] > 'G' || name.back() < '0' || name.back() > '9')
    throw Mistake(line, "\"" + std::string(name) + "\" is no note");
  const int semitone = kSemitones[name[0] - 'A'] + (sign ? name[1] == '#' ? 1 : -1 : 0);
  return std::log2(440.0) + (name.back() - '0') - 4 + (semitone - 9) / 12.0;
}

template <class Read>
Glide Glide::read(std::string_view text, int line, Read&& value) {
  Glide glide;
  std::size_t end = std::min(text.find_first_of(">~"), text.size());
  glide.start_ = value(text.substr(0, end));
  while (end < text.size()) {
    const bool quick = text[end] == '>';
    text.remove_prefix(end + 1);
    end = std::min(text.find_first_of(">~"), text.size());
    const std::string_view leg = text.substr(0, end);
    const std::size_t colon = leg.find(':');
    if (colon == leg.npos) throw Mistake(line, "\"" + std::string(leg) + "\" needs a time, as in 2x:80");
    glide.legs_.push_back({quick, value(leg.substr(0, colon)), numberOf(leg.substr(colon + 1), line)});
  }
  return glide;
}

Glide Glide::number(std::string_view text, int line) {
  return read(text, line, [&](std::string_view word) { return Value{numberOf(word, line), false}; });
}

Glide Glide::frequency(std::string_view text, int line) {
  return read(text, line, [&](std::string_view word) { return frequencyOf(word, line); });
}

Glide::Value Glide::frequencyOf(std::string_view word, int line) {
  if (!word.empty() && word[0] >= 'A' && word[0] <= 'G') return {notePitch(word, line), false};
  const bool relative = word.ends_with('x');
  const double frequency = numberOf(word.substr(0, word.size() - relative), line);
  if (frequency <= 0) throw Mistake(line, "a frequency lies above 0");
  return {std::log2(frequency), relative};
}

double Glide::at(double ms, double note) const {
  double value = start_.on(note);
  for (auto& leg : legs_) {
    const double target = leg.target.on(note);
    if (ms < leg.ms) return target + (value - target) * (leg.quick ? fall(ms / leg.ms) : 1 - ms / leg.ms);
    value = target;
    ms -= leg.ms;
  }
  return value;
}

}  // namespace pack::sound
