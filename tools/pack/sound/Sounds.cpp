#include "pack/sound/Sounds.h"

#include <fmt/format.h>

#include <cstdio>
#include <fstream>
#include <functional>

#include "pack/ContentError.h"
#include "pack/Parallel.h"
#include "pack/sound/Master.h"
#include "pack/sound/Mp3.h"
#include "pack/sound/Song.h"

namespace pack::sound {
namespace {

// Part of the cache keys. Increase the number if this code changes, so that all sounds are rendered again.
constexpr const char* kVersion = "sound 3\n";

// All effects are rendered in one go, and one begins every 3 s. The exact interval is a multiple of the synthesizer's
// blocks of 64 samples, so that an effect sounds the same wherever it is in the list.
constexpr double kEffectIntervalMs = 2067 * 64 * 1000. / kRate;

struct Sound {
  std::string file;  // without extension, such as "bgm/bgm_title"
  Score score;
};

// Sounds that are rendered in one go: either one song, or all effects, so that their instruments are loaded only once.
struct Session {
  fs::path source;
  std::string text;  // all source texts that the sounds depend on, for the cache key
  std::vector<Sound> sounds;
  bool isSong;
};

std::vector<Session> readSessions(Package& package) {
  const fs::path folder = package.content / "sound";
  const std::string bandText = readText(folder / "band.txt");
  std::vector<Session> sessions;
  Band band;
  if (!runAndReport(package, folder / "band.txt", [&] { band = readBand(bandText); })) return sessions;
  for (auto [name, song] :
       {std::pair{"bgm_battle_2", "battle-2.song"},  // the song that takes the most time comes first
        {"bgm_battle_1", "battle-1.song"},
        {"bgm_battle", "battle.song"},
        {"bgm_battle_3", "battle-3.song"},
        {"bgm_title", "title.song"},
        {"bgm_battle_lose", "lose.song"},
        {"bgm_battle_win", "win.song"}})
    runAndReport(package, folder / song, [&] {
      const std::string text = readText(folder / song);
      sessions.push_back({folder / song, bandText + text, {{std::string("bgm/") + name, readSong(text, band)}}, true});
    });
  runAndReport(package, folder / "effects.txt", [&] {
    const std::string text = readText(folder / "effects.txt");
    Session effects{folder / "effects.txt", bandText + text, {}, false};
    for (const Block& block : readBlocks(text))
      effects.sounds.push_back({"bgs/" + block.head.words[0], readEffect(block, band)});
    sessions.push_back(std::move(effects));
  });
  return sessions;
}

std::vector<Channels> render(const Session& session) {
  std::vector<Channels> finished;
  if (session.isSong) {
    const Score& score = session.sounds[0].score;
    finished.push_back(finishSong(score, play(score)));
    return finished;
  }
  Score all;
  for (const Sound& sound : session.sounds) {
    for (Tone tone : sound.score.tones) {
      tone.musician += all.musicians.size();
      tone.begin += all.length;
      tone.end += all.length;
      all.tones.push_back(tone);
    }
    all.musicians.insert(all.musicians.end(), sound.score.musicians.begin(), sound.score.musicians.end());
    all.length += kEffectIntervalMs;
  }
  const Channels played = play(all);
  for (const Sound& sound : session.sounds)
    finished.push_back(finishEffect(sound.score, played, double(finished.size()) * kEffectIntervalMs));
  return finished;
}

void writeWave(const fs::path& file, const Channels& channels) {
  std::ofstream out(file, std::ios::binary);
  auto put = [&](std::uint32_t value, int bytes) {
    for (; bytes--; value >>= 8) out.put(char(value));
  };
  const std::uint32_t frame = std::uint32_t(channels.size()) * 2, size = std::uint32_t(channels[0].size()) * frame;
  out << "RIFF";
  put(size + 36, 4);
  out << "WAVEfmt ";
  put(16, 4);
  put(1, 2);
  put(frame / 2, 2);
  put(kRate, 4);
  put(kRate * frame, 4);
  put(frame, 2);
  put(16, 2);
  out << "data";
  put(size, 4);
  for (std::size_t i = 0; i < channels[0].size(); ++i)
    for (const Samples& channel : channels) put(std::uint32_t(std::lround(channel[i] * 32767)), 2);
}

// Lists how loud each track of a song is, compared with the whole song. "!" marks tracks that can hardly be heard.
std::string describeTracks(const Score& score) {
  const double whole = loudness(play(score), kSongWindow);
  std::string text;
  for (std::size_t i = 0; i < score.musicians.size(); ++i) {
    Score alone = score;
    std::erase_if(alone.tones, [&](const Tone& tone) { return tone.musician != i; });
    const double share = loudness(play(alone), kSongWindow) - whole;
    text += fmt::format("\n    {:10}{:6.1f} dB{}", score.musicians[i].name, share, share < -24 ? " !" : "");
  }
  return text;
}

// Returns a line about a finished sound. "!" marks a possible problem.
std::string describe(const Sound& sound, const Channels& channels, bool isSong) {
  const double seconds = double(channels[0].size()) / kRate;
  const double missing = sound.score.targetLoudness - loudness(channels, isSong ? kSongWindow : kEffectWindow);
  std::string line = fmt::format("{:32}{:6.2f} s", sound.file, seconds);
  if (missing > .5) line += fmt::format("  ! {:.1f} dB too quiet, because of a short loud peak", missing);
  if (!isSong && (seconds < .05 || seconds > 1.2)) line += "  ! an effect should last 0.05 to 1.2 s";
  return isSong ? line + describeTracks(sound.score) : line;
}

}  // namespace

void writeSounds(Package& package) {
  const std::vector<Session> sessions = readSessions(package);
  parallelFor(sessions.size(), [&](std::size_t i) {
    const Session& session = sessions[i];
    std::vector<base::Bytes> files(session.sounds.size());
    auto keyOf = [&](std::size_t sound) { return kVersion + session.text + session.sounds[sound].file; };
    bool isCached = true;
    for (std::size_t sound = 0; isCached && sound < files.size(); ++sound)
      isCached = package.fetchCached(keyOf(sound), files[sound]);
    if (!isCached) {
      const std::vector<Channels> played = render(session);
      for (std::size_t sound = 0; sound < files.size(); ++sound)
        package.storeCached(keyOf(sound), files[sound] = encodeMp3(played[sound]));
    }
    for (std::size_t sound = 0; sound < files.size(); ++sound)
      package.write("music/" + session.sounds[sound].file + ".mp3", files[sound]);
  });
}

void writeWavFiles(Package& package, const fs::path& folder, const std::vector<std::string>& names) {
  std::vector<Session> sessions = readSessions(package);
  auto isWanted = [&](const Sound& sound) {
    return names.empty() || std::ranges::any_of(names, [&](auto& name) { return sound.file.ends_with(name); });
  };
  for (Session& session : sessions) std::erase_if(session.sounds, std::not_fn(isWanted));
  std::erase_if(sessions, [](const Session& session) { return session.sounds.empty(); });
  std::vector<std::string> lines(sessions.size());
  parallelFor(sessions.size(), [&](std::size_t i) {
    const Session& session = sessions[i];
    const std::vector<Channels> played = render(session);
    for (std::size_t sound = 0; sound < played.size(); ++sound) {
      const fs::path file = folder / (session.sounds[sound].file + ".wav");
      fs::create_directories(file.parent_path());
      writeWave(file, played[sound]);
      lines[i] += describe(session.sounds[sound], played[sound], session.isSong) + "\n";
    }
  });
  for (const std::string& line : lines) std::printf("%s", line.c_str());
}

}  // namespace pack::sound
