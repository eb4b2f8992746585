// Measures the delay of sound effects while the main thread is busy decoding an atlas. The left channel gets a mark at
// the moment when the command is sent; the right channel has the effect. Also measures how much time the audio thread
// needs to decode music.
#include <SDL2/SDL.h>
#include <fmt/format.h>

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "Measure.h"
#include "engine/media/SoundPlayerWorker.h"
#include "platform/data/Picture.h"
#include "platform/files/Files.h"
#include "platform/time/Clock.h"

using namespace platform;

namespace {

constexpr int kEffects = 20;
constexpr double kMaxDelayMs = 15;  // the audio device asks for 12 ms of sound at a time
constexpr double kMaxJumpMs = 0.5;  // low, since a slow phone needs eight times as long, and also mixes other sounds

base::Bytes read(const std::string& file) {
  return Files::read(Files::Place::Installation, file).value_or(base::Bytes());
}

// Returns the times in ms at which a channel becomes loud after a silence.
std::vector<double> onsets(const std::vector<std::int16_t>& samples, std::size_t side) {
  constexpr std::size_t kSilence = Sound::kRate / 20;
  std::vector<double> found;
  std::size_t quiet = kSilence;
  for (std::size_t i = 0; 2 * i + side < samples.size(); ++i) {
    bool loud = std::abs(samples[2 * i + side]) > 500;
    if (loud && quiet >= kSilence) found.push_back(double(i) * 1000 / Sound::kRate);
    quiet = loud ? 0 : quiet + 1;
  }
  return found;
}

bool decodeTune() {
  Mp3 tune(read("music/bgm/bgm_battle.mp3"));
  double start = processorTime();
  for (std::size_t position = 0; position < tune.size();)
    position += std::max<std::size_t>(2, tune.from(position).size());
  double second = (processorTime() - start) * Sound::kRate * 2 / double(tune.size());
  std::vector<double> jumps;
  for (std::size_t i = 0; i < 99; ++i) {
    start = processorTime();
    tune.from(tune.size() / 200 * (i * 37 % 99) * 2);
    jumps.push_back(processorTime() - start);
  }
  std::sort(jumps.begin(), jumps.end());
  double jump = jumps[jumps.size() / 2];
  fmt::print(
      "decoding one second of music takes {:.2f} ms, a jump to another position {:.2f} ms (limit {})\n", second, jump,
      kMaxJumpMs);
  return jump <= kMaxJumpMs;
}

}  // namespace

int main() {  // run it in the project's folder, which contains `package/`
  Files::setFolders("package", std::filesystem::temp_directory_path());
  SDL_setenv("SDL_AUDIODRIVER", "dummy", 1);  // consumes the samples in real time
  using media::SoundPlayerWorker;
  Worker worker([] { return std::make_unique<SoundPlayerWorker>(); });
  worker.send(
      {std::string(SoundPlayerWorker::TASK_LOAD_SOUND_BYTEARRAY), std::string("effect"),
       read("music/bgs/bgs_btn_pressed.mp3")});
  auto mark = std::make_shared<Sound>();
  for (int i = 0; i < 1000; ++i) mark->samples.insert(mark->samples.end(), {20000, 0});
  base::Bytes atlas = read("assets/gemui_vexel/hudmenu/HudMenuMain.atf");

  std::string file = (std::filesystem::temp_directory_path() / "velbrook-onsets.wav").string();
  Mixer::open();
  Mixer::record(file);
  for (int i = 0; i < kEffects; ++i) {
    double end = Clock::now() + 200;
    Voices::start(mark, 0, 1, 1);
    worker.send({std::string(SoundPlayerWorker::TASK_PLAY_SOUND_EFFECT), std::string("effect")});
    while (Clock::now() < end) decodePicture(atlas);
  }
  Mixer::close();

  std::ifstream in(file, std::ios::binary);
  std::string bytes((std::istreambuf_iterator<char>(in)), {});
  std::filesystem::remove(file);
  constexpr std::size_t kHeader = 44;
  std::vector<std::int16_t> samples((std::max(bytes.size(), kHeader) - kHeader) / 2);
  std::memcpy(samples.data(), bytes.data() + kHeader, samples.size() * 2);
  auto marks = onsets(samples, 0), effects = onsets(samples, 1);
  if (marks.size() != kEffects || effects.size() != kEffects) {
    fmt::print("found {} marks and {} effects instead of {}\n", marks.size(), effects.size(), kEffects);
    return 1;
  }
  std::vector<double> delays;
  for (std::size_t i = 0; i < effects.size(); ++i) delays.push_back(effects[i] - marks[i]);
  std::sort(delays.begin(), delays.end());
  fmt::print(
      "{} effects; median delay {:.1f} ms, worst {:.1f} ms (limit {})\n", kEffects, delays[kEffects / 2], delays.back(),
      kMaxDelayMs);
  return decodeTune() && delays.back() <= kMaxDelayMs ? 0 : 1;
}
