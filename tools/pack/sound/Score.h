#pragma once
// What is to be played: instruments, and their tones in time. Effects and songs both become a score.
#include <map>
#include <string>
#include <vector>

#include "pack/sound/Text.h"

namespace pack::sound {

struct Instrument {
  double bank = 0, program = 0;  // of the sound font
  double key = -1;               // a drum is always struck at this key, and tuned from there
  double gain = 1, vibrato = 0;
  double strum = 0;  // ms from one string of a chord to the next
};
using Band = std::map<std::string, Instrument>;

struct Player {
  Instrument instrument;
  double gain = 1, pan = 0, room = 0;  // pan from -1 left to 1 right
  std::string name;
};

struct Tone {
  std::size_t player;
  double begin, end;         // ms
  std::vector<double> keys;  // slides from one to the next; 60 is C4
  double force = 1;
};

struct Score {
  std::vector<Player> players;
  std::vector<Tone> tones;
  double length = 0;     // ms
  double loud = -20;     // dB
  bool endless = false;  // begins anew where it ends
};

Band readBand(std::string_view text);
Score readEffect(const Block& recipe, const Band& band);

// "F4", "C#5", or a slide such as "F4~C6".
std::vector<double> keysOf(const std::string& note, int line);

}  // namespace pack::sound
