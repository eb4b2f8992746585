#include "pack/sound/Score.h"

#include <algorithm>

#include "pack/ContentError.h"

namespace pack::sound {
namespace {

constexpr double kDefaultNoteMs = 400, kDefaultEffectMs = 1200;
constexpr double kMaxEffectMs = 2900;  // effects are rendered 3 s apart, and must not overlap

double keyOf(std::string_view name, int line) {
  static constexpr int kHalfSteps[] = {9, 11, 0, 2, 4, 5, 7};  // A to G
  const bool hasAccidental = name.size() == 3 && (name[1] == '#' || name[1] == 'b');
  if (name.size() != (hasAccidental ? 3u : 2u) || name[0] < 'A' || name[0] > 'G' || name.back() < '0' ||
      name.back() > '9')
    throw ContentError(line, "\"" + std::string(name) + "\" isn't a note");
  return 12 * (name.back() - '0' + 1) + kHalfSteps[name[0] - 'A'] + (hasAccidental ? name[1] == '#' ? 1 : -1 : 0);
}

}  // namespace

std::vector<double> keysOf(const std::string& note, int line) {
  std::vector<double> keys;
  for (const std::string& name : split(note, '~')) keys.push_back(keyOf(name, line));
  return keys;
}

Band readBand(std::string_view text) {
  Band band;
  for (const Block& block : readBlocks(text)) {
    const auto& words = block.head.words;
    const int line = block.head.number;
    if (words.size() < 2) throw ContentError(line, words[0] + " needs an instrument of the sound font, such as 0:71");
    Instrument& instrument = band[words[0]];
    Scanner numbers(words[1], line);
    instrument.bank = numbers.readInt();
    numbers.expect(":");
    instrument.program = numbers.readInt();
    numbers.expectEnd();
    readOptions(
        block.head, 2,
        {{"gain", &instrument.gain},
         {"key", &instrument.key},
         {"vibrato", &instrument.vibrato},
         {"strum", &instrument.strum}});
  }
  return band;
}

Score readEffect(const Block& recipe, const Band& band) {
  Score score;
  double reverb = 0;
  score.length = kDefaultEffectMs;
  readOptions(recipe.head, 1, {{"loud", &score.targetLoudness}, {"room", &reverb}, {"ends", &score.length}});
  double end = score.length;
  for (const Line& line : recipe.lines) {
    const auto instrument = band.find(line.words[0]);
    if (instrument == band.end()) throw ContentError(line.number, "unknown instrument \"" + line.words[0] + "\"");
    if (line.words.size() < 2) throw ContentError(line.number, line.words[0] + " needs a note, such as C5");
    Musician musician{.instrument = instrument->second, .reverb = reverb, .name = line.words[0]};
    double at = 0, length = kDefaultNoteMs;
    readOptions(line, 2, {{"at", &at}, {"for", &length}, {"gain", &musician.gain}});
    end = std::max(end, at + length);
    score.tones.push_back({score.musicians.size(), at, at + length, keysOf(line.words[1], line.number)});
    score.musicians.push_back(std::move(musician));
  }
  if (score.tones.empty()) throw ContentError(recipe.head.number, recipe.head.words[0] + " has no notes");
  if (end > kMaxEffectMs) throw ContentError(recipe.head.number, recipe.head.words[0] + " lasts longer than 2.9 s");
  return score;
}

}  // namespace pack::sound
