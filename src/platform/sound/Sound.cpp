#include "platform/sound/Sound.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <condition_variable>
#include <fstream>
#include <future>
#include <mutex>
#include <span>
#include <thread>

#include "base/Log.h"
#include "platform/sound/Worker.h"
#include "platform/time/Clock.h"

namespace platform {
namespace {

constexpr std::size_t kVoices = 32, kReserved = 2;
constexpr int kBlock = 512;  // pairs of samples (left and right) per request of the sound device: 12 ms

struct Voice {
  std::uint32_t number = 0;  // 0: free
  std::shared_ptr<const Sound> sound;
  std::size_t position = 0, repeatFrom = 0;  // in samples, counting left and right
  int playsLeft = 0;
  double volume = 1;
  double loudness = 1, step = 0;  // current loudness, and its change per sample until it reaches `volume`
  bool endsWhenSilent = false;    // set by `fadeOut`

  void changeVolume(double to, double milliseconds) {
    volume = std::clamp(to, 0., 1.);
    if (milliseconds > 0)
      step = std::abs(volume - loudness) / (milliseconds * Sound::kRate / 1000 * 2);
    else
      loudness = volume;
  }
  void approachVolume(std::size_t samples) {
    const double most = step * double(samples);
    loudness += std::clamp(volume - loudness, -most, most);
  }
};

std::size_t sizeOf(const Sound& sound) { return sound.tune ? sound.tune->size() : sound.samples.size(); }

// Returns samples from this index on, but maybe not all. Empty where an MP3 is damaged.
std::span<const std::int16_t> samplesOf(const Sound& sound, std::size_t index) {
  return sound.tune ? sound.tune->from(index) : std::span(sound.samples).subspan(index);
}

std::mutex mutex;  // protects the following variables and `Sound::tune`
Voice voices[kVoices];
bool isPaused = false;
double mixVolume = 1;  // volume of the whole mix: 0 while paused, otherwise 1
std::condition_variable mixVolumeChanged;
std::uint32_t lastNumber = 0;
std::ofstream recording;
std::uint32_t recorded = 0;

std::atomic<bool> hasRequestedSamples = false;  // the device has requested samples since `isDeviceMixing` last checked

// Main thread only.
std::promise<void> deviceEnd;    // tells the thread of the sound device to end
std::future<void> deviceClosed;  // ready when that thread has ended; invalid if none was started
double lastRequest = 0;          // when the device last requested samples, in ms
double clockStart = 0;           // when the mixer began to follow the clock, in ms
std::int64_t mixed = 0;          // pairs of samples that it has mixed since then
std::vector<base::Weak<Channel>> channels;

Voice* find(std::uint32_t number) {
  for (Voice& voice : voices)
    if (number && voice.number == number) return &voice;
  return nullptr;
}

// Amplifies the mix by 3 dB, and compresses its peaks, which would be clipped otherwise.
std::int16_t compressPeaks(double sum) {
  constexpr double kFull = 32768, kLouder = 1.41, kKnee = 0.7;
  double loud = sum / kFull * kLouder, over = std::abs(loud) - kKnee;
  if (over > 0) loud = std::copysign(kKnee + (1 - kKnee) * std::tanh(over / (1 - kKnee)), loud);
  return std::int16_t(std::clamp(loud * kFull, -32768., 32767.));
}

// Adds up to `count` samples of a voice to `to`, and returns by how many the voice has advanced. If `to` is null, it
// only advances.
std::size_t play(Voice& voice, std::int32_t* to, std::size_t count) {
  std::span<const std::int16_t> samples;
  if (to && (voice.loudness > 0 || voice.volume > 0)) samples = samplesOf(*voice.sound, voice.position);
  if (!samples.empty()) count = std::min(count, samples.size());
  const auto from = float(voice.loudness);
  voice.approachVolume(count);
  const float step = (float(voice.loudness) - from) / float(count);
  for (std::size_t i = 0; i < std::min(count, samples.size()); ++i)
    to[i] += std::int32_t(float(samples[i]) * (from + step * float(i)));
  return count;
}

// Mixes all voices into `out`. If that is null, they only advance.
void mix(std::int16_t* out, std::size_t count) {
  static thread_local std::vector<std::int32_t> buffer;
  buffer.assign(out ? count : 0, 0);
  std::lock_guard lock(mutex);
  // The volume of the mix changes gradually within this block, to avoid a click.
  const double before = std::exchange(mixVolume, isPaused ? 0 : 1);
  if (before != mixVolume) mixVolumeChanged.notify_all();
  for (Voice& voice : voices) {
    if (!voice.number || before + mixVolume == 0) continue;
    const std::size_t size = sizeOf(*voice.sound);
    for (std::size_t i = 0; i < count && voice.number;) {
      std::size_t part = play(voice, out ? &buffer[i] : nullptr, std::min(count - i, size - voice.position));
      i += part;
      voice.position += part;
      if (voice.position < size) continue;
      voice.position = voice.repeatFrom;
      // `deliver` releases the sound later. Freeing its memory here would take too long for the sound device.
      if (--voice.playsLeft <= 0 || voice.repeatFrom >= size) voice.number = 0;
    }
    if (voice.endsWhenSilent && voice.loudness <= 0) voice.number = 0;
  }
  if (!out) return;
  for (std::size_t i = 0; i < count; ++i)
    out[i] = compressPeaks(buffer[i] * (before + (mixVolume - before) * double(i) / double(count)));
  if (recording.is_open()) {
    recording.write(reinterpret_cast<const char*>(out), std::streamsize(count * 2));
    recorded += std::uint32_t(count * 2);
  }
}

// Opens and closes the sound device, on a thread of its own: if the system's sound service doesn't answer, each of
// these calls can block forever.
void runDevice(std::future<void> end) {
  constexpr std::chrono::seconds kCheckInterval(2);      // how often to check whether the sound service was restarted
  constexpr std::chrono::milliseconds kLastSounds(100);  // until everything that was mixed has been heard
  SDL_AudioSpec wanted{};
  wanted.freq = Sound::kRate;
  wanted.format = AUDIO_S16SYS;
  wanted.channels = 2;
  wanted.samples = kBlock;
  wanted.callback = [](void*, Uint8* out, int size) {
    hasRequestedSamples = true;
    mix(reinterpret_cast<std::int16_t*>(out), std::size_t(size) / 2);
  };
  auto open = [&wanted] {
    SDL_AudioDeviceID opened = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (opened) SDL_PauseAudioDevice(opened, 0);
    return opened;
  };
  SDL_AudioDeviceID device = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 ? open() : 0;
  if (!device) return base::log("cannot open the sound device: {}", SDL_GetError());
  const std::string driver = SDL_GetCurrentAudioDriver();
  while (end.wait_for(kCheckInterval) == std::future_status::timeout) {
    if (SDL_GetAudioDeviceStatus(device) != SDL_AUDIO_STOPPED) continue;
    SDL_CloseAudioDevice(device);
    // Newer versions of SDL have one connection to the sound service for all devices, and only renew it here.
    device = SDL_AudioInit(driver.c_str()) == 0 ? open() : 0;
  }
  std::this_thread::sleep_for(kLastSounds);
  SDL_CloseAudioDevice(device);
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

// Whether the sound device plays the mix. If it hasn't requested samples for two seconds, sounds advance without it.
// Otherwise, all sounds started meanwhile would be heard together once the device works again.
bool isDeviceMixing() {
  constexpr double kTimeout = 2000;  // ms
  if (hasRequestedSamples.exchange(false)) lastRequest = Clock::now();
  return deviceClosed.valid() && Clock::now() - lastRequest < kTimeout;
}

void writeHeader() {
  struct {
    char riff[4] = {'R', 'I', 'F', 'F'};
    std::uint32_t size = 36 + recorded;
    char wave[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
    std::uint32_t formatSize = 16;
    std::uint16_t format = 1, channelCount = 2;
    std::uint32_t rate = Sound::kRate, bytesPerSecond = Sound::kRate * 4;
    std::uint16_t frame = 4, bits = 16;
    char data[4] = {'d', 'a', 't', 'a'};
    std::uint32_t dataSize = recorded;
  } header;
  recording.seekp(0);
  recording.write(reinterpret_cast<const char*>(&header), sizeof header);
}

}  // namespace

std::shared_ptr<const Sound> Sound::fromMp3(base::Bytes mp3) {
  constexpr std::size_t kShort = 5 * kRate * 2;
  auto file = std::make_unique<Mp3>(std::move(mp3));
  if (!file->rate()) return nullptr;
  auto sound = std::make_shared<Sound>();
  if (file->rate() == kRate && file->size() > kShort) {
    sound->tune = std::move(file);
    return sound;
  }
  std::vector<std::int16_t> samples;
  for (auto part = file->from(0); !part.empty(); part = file->from(samples.size()))
    samples.insert(samples.end(), part.begin(), part.end());
  if (samples.empty()) return nullptr;
  if (file->rate() != kRate) {  // rare, so taking the nearest samples is good enough
    std::vector<std::int16_t> fitted(std::size_t(double(samples.size() / 2) * kRate / file->rate()) * 2);
    for (std::size_t i = 0; i < fitted.size() / 2; ++i) {
      std::size_t from = std::size_t(double(i) * file->rate() / kRate);
      fitted[2 * i] = samples[2 * from];
      fitted[2 * i + 1] = samples[2 * from + 1];
    }
    samples = std::move(fitted);
  }
  sound->samples = std::move(samples);
  return sound;
}

static std::size_t indexAt(double milliseconds, const Sound& sound) {
  return std::min(std::size_t(std::max(0., milliseconds) * Sound::kRate / 1000) * 2, sizeOf(sound) - 2);
}

static std::uint32_t startVoice(
    std::span<Voice> free, std::shared_ptr<const Sound> sound, double from, int plays, double volume) {
  if (!sound || !sizeOf(*sound)) return 0;
  const std::size_t index = indexAt(from, *sound);
  Voice made{0, sound, index, index, std::max(1, plays)};
  made.changeVolume(volume, 0);
  std::lock_guard lock(mutex);
  auto voice = std::ranges::find(free, 0u, &Voice::number);
  if (voice == free.end()) return 0;
  if (++lastNumber == 0) ++lastNumber;
  made.number = lastNumber;
  std::swap(*voice, made);
  return lastNumber;
}

std::uint32_t Voices::start(std::shared_ptr<const Sound> sound, double from, int plays, double volume) {
  return startVoice(std::span(voices).first(kVoices - kReserved), std::move(sound), from, plays, volume);
}

void Voices::stop(std::uint32_t number) {
  Voice stopped;
  std::lock_guard lock(mutex);
  if (Voice* voice = find(number)) std::swap(stopped, *voice);
}

void Voices::fadeOut(std::uint32_t number, double within) {
  std::lock_guard lock(mutex);
  Voice* voice = find(number);
  if (!voice) return;
  voice->changeVolume(0, within);
  voice->endsWhenSilent = true;
}

void Voices::setVolume(std::uint32_t number, double volume, double within) {
  std::lock_guard lock(mutex);
  if (Voice* voice = find(number)) voice->changeVolume(volume, within);
}

double Voices::position(std::uint32_t number) {
  std::lock_guard lock(mutex);
  Voice* voice = find(number);
  return voice ? double(voice->position) / 2 * 1000 / Sound::kRate : 0;
}

void Voices::seek(std::uint32_t number, double position) {
  std::lock_guard lock(mutex);
  if (Voice* voice = find(number)) voice->position = indexAt(position, *voice->sound);
}

bool Voices::playing(std::uint32_t number) {
  std::lock_guard lock(mutex);
  return find(number);
}

base::Ref<Channel> Channel::start(
    const base::Life& life, std::shared_ptr<const Sound> sound, double from, int plays, double volume,
    std::function<void()> ended) {
  std::uint32_t voice = startVoice(voices, std::move(sound), from, plays, volume);
  if (!voice) return nullptr;
  auto channel = base::make<Channel>(voice);
  channel->life_ = life;
  channel->ended_ = std::move(ended);
  channels.emplace_back(channel.get());
  return channel;
}

void Channel::stop() {
  Voices::stop(std::exchange(voice_, 0));
  ended_ = nullptr;
}

void Channel::fadeOut(double within) {
  Voices::fadeOut(std::exchange(voice_, 0), within);
  ended_ = nullptr;
}

void Mixer::open() {
  clockStart = lastRequest = Clock::now();
  mixed = 0;
  if (Clock::steppedByHand() || deviceClosed.valid()) return;
  deviceEnd = {};
  std::packaged_task<void(std::future<void>)> task([](std::future<void> end) {
    runDevice(std::move(end));
    SDL_TLSCleanup();  // SDL itself only frees this memory for threads that it has started
  });
  deviceClosed = task.get_future();
  std::thread(std::move(task), deviceEnd.get_future()).detach();
}

void Mixer::fadeOut() {
  constexpr std::chrono::seconds kTimeout(1);
  pause(true);
  std::unique_lock lock(mutex);
  if (isDeviceMixing()) mixVolumeChanged.wait_for(lock, kTimeout, [] { return mixVolume == 0; });
}

void Mixer::close() {
  constexpr std::chrono::seconds kTimeout(1);
  if (deviceClosed.valid()) {
    deviceEnd.set_value();
    std::exchange(deviceClosed, {}).wait_for(kTimeout);
  }
  record("");
  std::lock_guard lock(mutex);
  for (Voice& voice : voices) voice = Voice();
  isPaused = false;
  mixVolume = 1;
}

void Mixer::pause(bool paused) {
  std::lock_guard lock(mutex);
  isPaused = paused;
}

void Mixer::record(const std::string& file) {
  std::lock_guard lock(mutex);
  if (recording.is_open()) writeHeader();
  recording.close();
  recorded = 0;
  if (file.empty()) return;
  recording.open(file, std::ios::binary);
  writeHeader();
}

void Mixer::deliver() {
  if (isDeviceMixing()) {
    clockStart = Clock::now();
    mixed = 0;
  } else {
    // Advance the sounds by exactly the time that has passed, so that they end when they should.
    if (Clock::steppedByHand()) Worker::finishAll();
    auto due = std::int64_t((Clock::now() - clockStart) * Sound::kRate / 1000);
    if (!recording.is_open()) mix(nullptr, std::size_t(due - std::exchange(mixed, due)) * 2);
    std::int16_t block[kBlock * 2];
    for (std::int64_t count = 0; mixed < due; mixed += count) {
      count = std::min<std::int64_t>(due - mixed, kBlock);
      mix(block, std::size_t(count) * 2);
    }
  }
  for (Voice& voice : voices) {
    Voice finished;
    std::lock_guard lock(mutex);
    if (!voice.number) std::swap(finished, voice);
  }
  std::vector<base::Ref<Channel>> ended;
  std::erase_if(channels, [&](const base::Weak<Channel>& weak) {
    base::Ref<Channel> channel = weak.lock();
    if (channel && Voices::playing(channel->voice_)) return false;
    if (channel) ended.push_back(channel);
    return true;
  });
  for (auto& channel : ended)
    if (auto done = std::exchange(channel->ended_, nullptr); done && !channel->life_.over())
      base::guarded("sound", done);
}

}  // namespace platform
