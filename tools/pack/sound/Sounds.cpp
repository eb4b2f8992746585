#include "pack/sound/Sounds.h"

#include <cmath>
#include <functional>

#include "pack/Mistake.h"
#include "pack/Parallel.h"
#include "pack/sound/Mp3.h"
#include "pack/sound/Song.h"

namespace pack::sound {
namespace {

constexpr const char* kVersion = "sound 1\n";  // a new number renders all sounds anew
constexpr double kHeld = 10000;                // ms: longer than any effect

struct Job {
  std::string target, key;
  fs::path source;
  std::function<Sides()> render;
};

}  // namespace

Sides renderEffect(const Block& recipe, const Band& band) {
  double loud = -20, share = 0;
  readOptions(recipe.head, 1, {{"loud", &loud}, {"room", &share}});
  Samples mix;
  for (const Line& line : recipe.lines) {
    if (auto voice = band.find(line.words[0]); voice != band.end()) {
      if (line.words.size() < 2) throw Mistake(line.number, "which note does " + line.words[0] + " play?");
      double at = 0, gain = 1, length = kHeld;
      readOptions(line, 2, {{"at", &at}, {"gain", &gain}, {"len", &length}});
      add(mix, at, playVoice(voice->second, notePitch(line.words[1], line.number), length), gain);
    } else {
      const Layer layer(line);
      add(mix, layer.at, layer.play(layer.startPitch(), kHeld));
    }
  }
  if (mix.empty()) throw Mistake(recipe.head.number, recipe.head.words[0] + " is silent");
  if (share) {
    mix.resize(mix.size() + kRate);
    const Sides echo = room(mix);
    for (std::size_t i = 0; i < mix.size(); ++i) mix[i] += share * (echo[0][i] + echo[1][i]) / 2;
  }
  Sides sides{std::move(mix)};
  finish(sides, loud, kRate / 5);
  return sides;
}

Sides renderSong(std::string_view text, const Band& band) {
  const Song song(text);
  for (auto& [name, track] : song.tracks)
    if (!band.count(track.voice)) throw Mistake(track.line, "unknown voice \"" + track.voice + "\"");
  const bool loop = song.loop;
  Samples left(std::size_t(samplesOf(song.ms(song.length)))), right(left), send(left);
  std::map<std::tuple<const Voice*, double, double>, Samples> played;
  for (const Note& note : song.notes) {
    const Track& track = *note.track;
    const Voice& voice = band.at(track.voice);
    const double start = song.ms(note.begin);
    const double gate = std::floor((song.ms(note.end) - start) / kStepMs + .5) * kStepMs;
    for (double pitch : note.pitches) {
      Samples& samples = played[{&voice, pitch, gate}];
      if (samples.empty()) samples = playVoice(voice, pitch, gate);
      const double gain = note.strength * track.gain;
      add(left, start, samples, gain * std::min(1.0, 1 - track.pan), loop);
      add(right, start, samples, gain * std::min(1.0, 1 + track.pan), loop);
      add(send, start, samples, gain * track.room, loop);
    }
  }
  Samples before;
  if (loop)
    before.assign(send.end() - std::min<std::ptrdiff_t>(2 * kRate, std::ptrdiff_t(send.size())), send.end());
  else
    send.resize(std::max({left.size(), right.size(), send.size()}) + kRate);
  Sides sides = room(send, before);
  for (std::size_t i = 0; i < left.size(); ++i) sides[0][i] += left[i];
  for (std::size_t i = 0; i < right.size(); ++i) sides[1][i] += right[i];
  finish(sides, song.loud, 3 * kRate, loop);
  return sides;
}

void writeSounds(Package& package) {
  const fs::path folder = package.content / "sound";
  const std::string bandText = readText(folder / "band.txt"), effectsText = readText(folder / "effects.txt");
  Band band;
  std::vector<Block> effects;
  if (!checked(package, folder / "band.txt", [&] { band = readBand(bandText); })) return;
  if (!checked(package, folder / "effects.txt", [&] { effects = readBlocks(effectsText); })) return;

  std::vector<Job> jobs;
  for (auto [name, song] :
       {std::pair{"bgm_battle", "battle"},
        {"bgm_title", "title"},
        {"bgm_battle_lose", "lose"},
        {"bgm_battle_win", "win"}}) {
    const fs::path source = folder / (std::string(song) + ".song");
    std::string text = readText(source);
    jobs.push_back(
        {"music/bgm/" + std::string(name) + ".mp3", text, source, [text, &band] { return renderSong(text, band); }});
  }
  for (const Block& effect : effects) {
    std::string key;
    for (auto& word : effect.head.words) key += word + ' ';
    for (auto& line : effect.lines)
      for (auto& word : line.words) key += word + (&word == &line.words.back() ? '\n' : ' ');
    jobs.push_back({"music/bgs/" + effect.head.words[0] + ".mp3", key, folder / "effects.txt", [&effect, &band] {
                      return renderEffect(effect, band);
                    }});
  }
  parallel(jobs.size(), [&](std::size_t i) {
    const Job& job = jobs[i];
    const std::string key = kVersion + bandText + job.key;
    checked(package, job.source, [&] {
      base::Bytes file;
      if (!package.fetch(key, file)) {
        file = encodeMp3(job.render());
        package.keep(key, file);
      }
      package.write(job.target, file);
    });
  });
}

}  // namespace pack::sound
