#include "pack/sound/Song.h"

#include <algorithm>
#include <cmath>

#include "pack/Mistake.h"
#include "pack/sound/Glide.h"
#include "pack/sound/Text.h"

namespace pack::sound {
namespace {

// Gives every note its octave: without one of its own it takes that of the note before it.
std::string withOctaves(const std::string& bar, char& octave, int line) {
  std::string full;
  for (std::size_t i = 0; i < bar.size();) {
    const bool note = bar[i] >= 'A' && bar[i] <= 'G';
    full += bar[i++];
    if (!note) continue;
    if (i < bar.size() && (bar[i] == '#' || bar[i] == 'b')) full += bar[i++];
    if (i < bar.size() && bar[i] >= '0' && bar[i] <= '9') octave = bar[i++];
    if (!octave) throw Mistake(line, "the first note of a line needs an octave");
    full += octave;
  }
  return full;
}

std::string spaced(std::string bar) {
  for (std::size_t i = 0; (i = bar.find_first_of("[]", i)) != bar.npos; i += 3) bar.replace(i, 1, {' ', bar[i], ' '});
  return bar;
}

}  // namespace

Song::Song(std::string_view text) {
  std::map<std::string, Part> parts;
  for (const Block& block : readBlocks(text)) {
    const auto& words = block.head.words;
    const int line = block.head.number;
    const std::string &key = words[0], name = words.size() > 1 ? words[1] : "";
    if (name.empty()) throw Mistake(line, "\"" + key + "\" needs more words");
    if (key == "track" && words.size() > 2) {
      Track& track = tracks[name];
      track.voice = words[2];
      track.line = line;
      readOptions(block.head, 3, {{"gain", &track.gain}, {"pan", &track.pan}, {"room", &track.room}});
    } else if (key == "chord" && words.size() == 3) {
      chords_[name] = words[2];
    } else if (key == "part") {
      Part own;
      for (const Line& bars : block.lines) readLine(bars.words, bars.number, own);
      if (words.size() == 4 && words[2] == "like") {
        if (!parts.count(words[3])) throw Mistake(line, "there is no part " + words[3]);
        own.insert(parts[words[3]].begin(), parts[words[3]].end());
      }
      for (auto& [track, bars] : own)
        if (bars.size() != own.begin()->second.size())
          throw Mistake(line, "part " + name + ": " + track + " and " + own.begin()->first + " differ in length");
      parts[name] = std::move(own);
    } else if (key == "play") {
      for (std::size_t i = 1; i < words.size(); ++i) {
        if (!parts.count(words[i])) throw Mistake(line, "there is no part " + words[i]);
        play(parts[words[i]]);
      }
    } else {
      readOptions(
          block.head, 0,
          {{"tempo", &tempo_}, {"beats", &beats_}, {"swing", &swing_}, {"loud", &loud}, {"loop", &loop}});
    }
  }
  if (notes.empty()) throw Mistake(0, "nothing is played");
}

void Song::readLine(const std::vector<std::string>& words, int line, Part& own) const {
  std::string joined;
  for (auto& word : words) joined += word + ' ';
  std::vector<std::string> bars = split(joined, '|');
  if (bars.back() == " ") bars.pop_back();  // the line at the end closes the last bar
  if (!tracks.count(words[0])) throw Mistake(line, "there is no track " + words[0]);
  auto& done = own[words[0]];
  char octave = 0;
  for (std::size_t i = 1; i < bars.size(); ++i) {
    const auto read = wordsOf(spaced(withOctaves(bars[i], octave, line)));
    if (read.size() == 1 && read[0] == "%") {
      if (done.empty()) throw Mistake(line, "\"%\" has no bar before it");
      done.push_back({line, done.back().words});
      continue;
    }
    Bar bar{line, {}};
    std::vector<std::vector<Word>*> open = {&bar.words};
    for (const std::string& word : read) {
      if (word == "]") {
        if (open.size() == 1) throw Mistake(line, "a \"]\" without its \"[\"");
        open.pop_back();
        continue;
      }
      open.back()->push_back({word, {}});
      if (word == "[") open.push_back(&open.back()->back().inner);
    }
    if (open.size() > 1) throw Mistake(line, "a \"[\" without its \"]\"");
    if (bar.words.empty()) bar.words.push_back({".", {}});
    done.push_back(std::move(bar));
  }
}

void Song::play(const Part& part) {
  std::size_t count = 0;
  for (auto& [name, bars] : part) {
    const std::size_t first = notes.size();
    count = bars.size();
    for (std::size_t i = 0; i < count; ++i)
      place(tracks.at(name), bars[i], bars[i].words, length + double(i) * beats_, beats_, first);
  }
  length += double(count) * beats_;
}

// Shares the time out evenly among the words. `first`: from here on notes belong to this track and part.
void Song::place(
    const Track& track, const Bar& bar, const std::vector<Word>& words, double start, double length,
    std::size_t first) {
  const double step = length / double(words.size());
  for (std::size_t i = 0; i < words.size(); ++i) {
    const double begin = start + double(i) * step, end = start + double(i + 1) * step;
    if (words[i].text == "[") {
      place(track, bar, words[i].inner, begin, step, first);
    } else if (words[i].text == "-") {
      if (notes.size() == first) throw Mistake(bar.line, "\"-\" has no note before it");
      notes.back().end = end;
    } else if (words[i].text != ".") {
      notes.push_back(noteOf(track, words[i].text, bar.line, begin, end));
    }
  }
}

Note Song::noteOf(const Track& track, const std::string& word, int line, double begin, double end) const {
  if (word == "X" || word == "x" || word == "o")  // strokes of the drums, which have a pitch of their own
    return {&track, {notePitch("C4", line)}, begin, end, word == "X" ? 1 : word == "x" ? .75 : .5};
  std::string names = word;
  double strength = .75;
  if (names.ends_with('!') || names.ends_with('?')) {
    strength = names.back() == '!' ? 1 : .5;
    names.pop_back();
  }
  if (names.ends_with('\'')) {  // short
    end = (begin + end) / 2;
    names.pop_back();
  }
  if (auto chord = chords_.find(names); chord != chords_.end()) names = chord->second;
  Note note{&track, {}, begin, end, strength};
  for (auto& name : split(names, '+')) note.pitches.push_back(notePitch(name, line));
  return note;
}

double Song::ms(double beat) const {
  const double whole = std::floor(beat), swing = swing_ / 100;
  const double part = beat - whole;
  return (whole + (part < .5 ? part * 2 * swing : swing + (part - .5) * 2 * (1 - swing))) * 60000 / tempo_;
}

}  // namespace pack::sound
