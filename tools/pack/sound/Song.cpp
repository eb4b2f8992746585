#include "pack/sound/Song.h"

#include <algorithm>
#include <cmath>
#include <random>

#include "pack/ContentError.h"
#include "pack/sound/Orchestra.h"

namespace pack::sound {
namespace {

// Each note begins a little late and varies in force, at random, so that it sounds as if people were playing. The
// variation is a share of the note's force.
constexpr double kMaxDelayMs = 9, kForceVariation = .05;

struct Word {
  std::string text;
  std::vector<Word> inner;  // if `text` is "[": the words in the brackets
};
struct Bar {
  int line;
  std::vector<Word> words;
};
// A system of a score: rows that are played at the same time. It has the bars of each track, by the track's name.
using System = std::map<std::string, std::vector<Bar>>;
using Part = std::vector<System>;

struct Note {
  std::size_t musician;
  std::vector<std::vector<double>> keys;  // one list for each tone of a chord; a slide has several keys
  double begin, end;                      // beats
  double force;
};

// Adds the octave to notes that are written without one. They have the same octave as the note before them.
std::string withOctaves(const std::string& bar, char& octave, int line) {
  std::string full;
  for (std::size_t i = 0; i < bar.size();) {
    const bool note = bar[i] >= 'A' && bar[i] <= 'G';
    full += bar[i++];
    if (!note) continue;
    if (i < bar.size() && (bar[i] == '#' || bar[i] == 'b')) full += bar[i++];
    if (i < bar.size() && bar[i] >= '0' && bar[i] <= '9') octave = bar[i++];
    if (!octave) throw ContentError(line, "the first note of a row needs an octave");
    full += octave;
  }
  return full;
}

Bar readBar(std::string text, int line) {
  for (std::size_t i = 0; (i = text.find_first_of("[]", i)) != text.npos; i += 3)
    text.replace(i, 1, {' ', text[i], ' '});
  Bar bar{line, {}};
  std::vector<std::vector<Word>*> open = {&bar.words};
  for (const std::string& word : wordsOf(text)) {
    if (word == "]") {
      if (open.size() == 1) throw ContentError(line, "a \"]\" without a \"[\"");
      open.pop_back();
      continue;
    }
    open.back()->push_back({word, {}});
    if (word == "[") open.push_back(&open.back()->back().inner);
  }
  if (open.size() > 1) throw ContentError(line, "a \"[\" without a \"]\"");
  return bar;
}

// Replaces each "%" with the bar before it.
void repeatBars(Part& part) {
  std::map<std::string, const Bar*> last;
  for (System& system : part)
    for (auto& [track, bars] : system)
      for (Bar& bar : bars) {
        const Bar*& before = last[track];
        if (bar.words.size() == 1 && bar.words[0].text == "%") {
          if (!before) throw ContentError(bar.line, "\"%\" has no bar before it");
          bar.words = before->words;
        }
        before = &bar;
      }
}

class Song {
 public:
  explicit Song(const Band& band) : band_(band) {}

  Score read(std::string_view text) {
    for (const Block& block : readBlocks(text)) readBlock(block);
    if (notes_.empty()) throw ContentError(0, "the song plays no notes");
    addTones();
    score_.length = toMs(length_) + (score_.endless ? 0 : kRingOutMs);
    return std::move(score_);
  }

 private:
  void readBlock(const Block& block) {
    const auto& words = block.head.words;
    const int line = block.head.number;
    if (words.size() < 2) throw ContentError(line, "\"" + words[0] + "\" needs more words");
    if (words[0] == "track" && words.size() > 2) {
      readTrack(block.head);
    } else if (words[0] == "chord" && words.size() == 3) {
      chords_[words[1]] = words[2];
    } else if (words[0] == "part") {
      parts_[words[1]] = readPart(block);
    } else if (words[0] == "play") {
      for (std::size_t i = 1; i < words.size(); ++i)
        for (const System& system : partOf(words[i], line)) addSystem(system);
    } else {
      double loop = score_.endless;
      readOptions(
          block.head, 0,
          {{"tempo", &tempo_},
           {"beats", &beats_},
           {"swing", &swing_},
           {"loud", &score_.targetLoudness},
           {"loop", &loop}});
      score_.endless = loop;
    }
  }

  void readTrack(const Line& line) {
    const auto instrument = band_.find(line.words[2]);
    if (instrument == band_.end()) throw ContentError(line.number, "unknown instrument \"" + line.words[2] + "\"");
    Musician musician{.instrument = instrument->second, .name = line.words[1]};
    readOptions(line, 3, {{"gain", &musician.gain}, {"pan", &musician.pan}, {"room", &musician.reverb}});
    tracks_[musician.name] = score_.musicians.size();
    score_.musicians.push_back(std::move(musician));
  }

  const Part& partOf(const std::string& name, int line) const {
    const auto part = parts_.find(name);
    if (part == parts_.end()) throw ContentError(line, "there is no part " + name);
    return part->second;
  }

  Part readPart(const Block& block) const {
    const auto& words = block.head.words;
    Part part(1);
    for (const Line& line : block.lines) {
      if (line.isAfterEmptyLine && !part.back().empty()) part.emplace_back();
      readRow(line, part.back());
    }
    if (words.size() == 4 && words[2] == "like") {
      const Part& model = partOf(words[3], block.head.number);
      part.resize(std::max(part.size(), model.size()));
      for (std::size_t i = 0; i < model.size(); ++i) part[i].insert(model[i].begin(), model[i].end());
    }
    for (System& system : part) alignBars(system, words[1]);
    repeatBars(part);
    return part;
  }

  void readRow(const Line& line, System& system) const {
    const std::string& track = line.words[0];
    if (track != "force" && !tracks_.count(track)) throw ContentError(line.number, "there is no track " + track);
    std::string joined;
    for (auto& word : line.words) joined += word + ' ';
    std::vector<std::string> bars = split(joined, '|');
    if (bars.back() == " ") bars.pop_back();  // there may be a "|" after the last bar
    char octave = 0;
    auto& row = system[track];
    for (std::size_t i = 1; i < bars.size(); ++i)
      row.push_back(readBar(withOctaves(bars[i], octave, line.number), line.number));
  }

  // Fills rows without bars with rests. Throws if the other rows of the system differ in their number of bars.
  static void alignBars(System& system, const std::string& part) {
    std::size_t length = 0;
    for (auto& [track, bars] : system) length = std::max(length, bars.size());
    for (auto& [track, bars] : system) {
      if (bars.size() <= 1 && (bars.empty() || bars[0].words.empty())) bars.resize(length, Bar{0, {}});
      if (bars.size() != length)
        throw ContentError(
            bars[0].line, "part " + part + ": " + track + " has " + std::to_string(bars.size()) +
                              " bars, others have " + std::to_string(length));
    }
  }

  void addSystem(const System& system) {
    force_[length_] = 100;
    std::size_t count = 0;
    if (auto row = system.find("force"); row != system.end())
      forEachWord(row->second, [&](const Word& word, int line, double begin, double) {
        force_[begin] = numberOf(word.text, line);
      });
    for (auto& [track, bars] : system) {
      count = bars.size();
      if (track == "force") continue;
      const std::size_t musician = tracks_.at(track);
      forEachWord(bars, [&](const Word& word, int line, double begin, double end) {
        addNote(musician, word.text, line, begin, end);
      });
    }
    length_ += double(count) * beats_;
  }

  // Calls `work` for each word, with its beginning and its end in beats. The words of a bar are equally long. Words in
  // brackets share the time of one word.
  template <class Work>
  void forEachWord(const std::vector<Bar>& bars, Work&& work) {
    for (std::size_t i = 0; i < bars.size(); ++i)
      divideTime(bars[i].words, bars[i].line, length_ + double(i) * beats_, beats_, work);
  }
  template <class Work>
  static void divideTime(const std::vector<Word>& words, int line, double start, double length, Work& work) {
    const double step = length / double(words.size());
    for (std::size_t i = 0; i < words.size(); ++i) {
      const double begin = start + double(i) * step, end = start + double(i + 1) * step;
      if (words[i].text == "[")
        divideTime(words[i].inner, line, begin, step, work);
      else
        work(words[i], line, begin, end);
    }
  }

  void addNote(std::size_t musician, const std::string& word, int line, double begin, double end) {
    if (word == ".") return;
    if (word == "-") {
      const auto last = lastNotes_.find(musician);
      if (last == lastNotes_.end()) throw ContentError(line, "\"-\" has no note before it");
      notes_[last->second].end = end;
      return;
    }
    lastNotes_[musician] = notes_.size();
    notes_.push_back(noteOf(musician, word, line, begin, end));
  }

  Note noteOf(std::size_t musician, std::string word, int line, double begin, double end) const {
    static constexpr double kStrong = 1.3, kSoft = .7;
    Note note{musician, {}, begin, end, std::prev(force_.upper_bound(begin + 1e-6))->second / 100};
    if (word == "X" || word == "x" || word == "o") {  // drums: strong, normal or soft
      note.keys = {{60}};
      note.force *= word == "X" ? kStrong : word == "o" ? kSoft : 1;
      return note;
    }
    if (word.ends_with('!') || word.ends_with('?')) {
      note.force *= word.ends_with('!') ? kStrong : kSoft;
      word.pop_back();
    }
    if (word.ends_with('\'')) {  // the note is half as long
      note.end = (begin + end) / 2;
      word.pop_back();
    }
    if (auto chord = chords_.find(word); chord != chords_.end()) word = chord->second;
    for (auto& name : split(word, '+')) note.keys.push_back(keysOf(name, line));
    return note;
  }

  void addTones() {
    std::minstd_rand random;  // without a seed, it gives the same numbers in each run
    auto fraction = [&] { return double(random() - random.min()) / double(random.max() - random.min()); };
    for (const Note& note : notes_) {
      const double strum = score_.musicians[note.musician].instrument.strum;
      double begin = toMs(note.begin) + kMaxDelayMs * fraction();
      const double force = note.force * (1 + kForceVariation * (2 * fraction() - 1));
      for (auto& keys : note.keys) {
        score_.tones.push_back({note.musician, begin, std::max(begin, toMs(note.end)), keys, force});
        begin += strum;
      }
    }
  }

  // Converts beats to ms. With a swing, the second half of each beat begins late.
  double toMs(double beat) const {
    const double whole = std::floor(beat), half = beat - whole, swing = swing_ / 100;
    return (whole + (half < .5 ? half * 2 * swing : swing + (half - .5) * 2 * (1 - swing))) * 60000 / tempo_;
  }

  const Band& band_;
  Score score_;
  double tempo_ = 120, beats_ = 4, swing_ = 50;
  std::map<std::string, std::size_t> tracks_;
  std::map<std::string, std::string> chords_;
  std::map<std::string, Part> parts_;

  std::vector<Note> notes_;
  std::map<std::size_t, std::size_t> lastNotes_;  // index of each musician's last note
  std::map<double, double> force_;                // in percent, by the beat from which it applies
  double length_ = 0;                             // beats
};

}  // namespace

Score readSong(std::string_view text, const Band& band) { return Song(band).read(text); }

}  // namespace pack::sound
