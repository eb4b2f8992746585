#pragma once
// A score has musicians with their instruments, and the tones that they play. Both effects and songs are read into it.
#include <map>
#include <string>
#include <vector>

#include "pack/sound/Text.h"

namespace pack::sound {

struct Instrument {
  double bank = 0, program = 0;  // their numbers in the sound font
  // Only for drums: the MIDI key of the drum in its drum kit. Notes then only change the pitch of the drum.
  double key = -1;
  double gain = 1, vibrato = 0;
  double strum = 0;  // ms from one note of a chord to the next
};
using Band = std::map<std::string, Instrument>;

struct Musician {
  Instrument instrument;
  double gain = 1, pan = 0, reverb = 0;  // `pan` is -1 for left, 1 for right
  std::string name;
};

struct Tone {
  std::size_t musician;
  double begin, end;         // ms
  std::vector<double> keys;  // MIDI keys, 60 is C4; a slide has several
  double force = 1;
};

struct Score {
  std::vector<Musician> musicians;
  std::vector<Tone> tones;
  double length = 0;            // ms
  double targetLoudness = -20;  // dB
  bool endless = false;         // plays in a loop
};

Band readBand(std::string_view text);
Score readEffect(const Block& recipe, const Band& band);

// Reads a note, such as "F4" or "C#5", or a slide, such as "F4~C6".
std::vector<double> keysOf(const std::string& note, int line);

}  // namespace pack::sound
