#pragma once
// A song as it is written: tracks, chords, parts in bars, and the order in which the parts are played.
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace pack::sound {

struct Track {
  std::string voice;
  double gain = 1, pan = 0, room = 0;  // pan from -1 left to 1 right
  int line = 0;
};

struct Note {
  const Track* track;
  std::vector<double> pitches;  // octaves above 1 Hz
  double begin, end;            // beats
  double strength;
};

class Song {
 public:
  explicit Song(std::string_view text);
  Song(const Song&) = delete;

  double ms(double beat) const;  // swing lets the second half of each beat begin late

  double loud = -20, loop = 0, length = 0;  // length in beats
  std::map<std::string, Track> tracks;
  std::vector<Note> notes;

 private:
  struct Word {
    std::string text;
    std::vector<Word> inner;  // of [ ]
  };
  struct Bar {
    int line;
    std::vector<Word> words;
  };
  using Part = std::map<std::string, std::vector<Bar>>;

  void readLine(const std::vector<std::string>& words, int line, Part& own) const;
  void play(const Part& part);
  void place(
      const Track& track, const Bar& bar, const std::vector<Word>& words, double start, double length,
      std::size_t first);
  Note noteOf(const Track& track, const std::string& word, int line, double begin, double end) const;

  double tempo_ = 120, beats_ = 4, swing_ = 50;
  std::map<std::string, std::string> chords_;
};

}  // namespace pack::sound
