#include "platform/sound/Sound.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <atomic>
#include <cmath>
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

constexpr std::size_t kVoices = 32, kKept = 2;
constexpr int kBlock = 512;  // samples that the device asks for at once: 12 ms

struct Voice {
  std::uint32_t number = 0;  // 0: free
  std::shared_ptr<const Sound> sound;
  std::size_t position = 0, from = 0;  // in samples of both sides
  int playsLeft = 0;
  double volume = 1;
  double heard = 1, step = 0;  // how loud it is now, and by how much it nears its volume with each sample
  bool leaving = false;        // ends as soon as nothing is heard of it

  void glide(double to, double milliseconds) {
    volume = std::clamp(to, 0., 1.);
    if (milliseconds > 0)
      step = std::abs(volume - heard) / (milliseconds * Sound::kRate / 1000 * 2);
    else
      heard = volume;
  }
  void nearVolume(std::size_t samples) {
    const double most = step * double(samples);
    heard += std::clamp(volume - heard, -most, most);
  }
};

std::size_t sizeOf(const Sound& sound) { return sound.tune ? sound.tune->size() : sound.samples.size(); }

// From that place on, as many as are there; none where a tune is damaged.
std::span<const std::int16_t> samplesOf(const Sound& sound, std::size_t place) {
  return sound.tune ? sound.tune->from(place) : std::span(sound.samples).subspan(place);
}

std::mutex mutex;  // guards all below, and tunes
Voice voices[kVoices];
bool standing = false;
double awake = 1;  // how much is heard of all
std::uint32_t lastNumber = 0;
std::ofstream recording;
std::uint32_t recorded = 0;

std::atomic<bool> asked = false;  // the device has wanted samples

// Main thread only.
std::promise<void> leaving;  // the device is no longer needed
std::future<void> closed;    // it is gone; none where the clock is stepped by hand
double lastAsked = 0;        // ms
double clockStart = 0;       // ms, where the clock drives the mixer
std::int64_t mixed = 0;      // samples of each side since then
std::vector<base::Weak<Channel>> channels;

Voice* find(std::uint32_t number) {
  for (Voice& voice : voices)
    if (number && voice.number == number) return &voice;
  return nullptr;
}

// Phones are quiet: the sum is louder than what it is made of, and its peaks bend before they would break.
std::int16_t finish(double sum) {
  constexpr double kFull = 32768, kLouder = 1.41, kKnee = 0.7;
  double loud = sum / kFull * kLouder, over = std::abs(loud) - kKnee;
  if (over > 0) loud = std::copysign(kKnee + (1 - kKnee) * std::tanh(over / (1 - kKnee)), loud);
  return std::int16_t(std::clamp(loud * kFull, -32768., 32767.));
}

// Adds so many samples at most, and returns how many have passed. Without `to` nobody hears them.
std::size_t play(Voice& voice, std::int32_t* to, std::size_t count) {
  std::span<const std::int16_t> samples;
  if (to && (voice.heard > 0 || voice.volume > 0)) samples = samplesOf(*voice.sound, voice.position);
  if (!samples.empty()) count = std::min(count, samples.size());
  const auto from = float(voice.heard);
  voice.nearVolume(count);
  const float step = (float(voice.heard) - from) / float(count);
  for (std::size_t i = 0; i < std::min(count, samples.size()); ++i)
    to[i] += std::int32_t(float(samples[i]) * (from + step * float(i)));
  return count;
}

// Without `out` the voices only go on.
void mix(std::int16_t* out, std::size_t count) {
  static thread_local std::vector<std::int32_t> buffer;
  buffer.assign(out ? count : 0, 0);
  std::lock_guard lock(mutex);
  const double before = std::exchange(awake, standing ? 0 : 1);  // within one block: what is cut off clicks
  for (Voice& voice : voices) {
    if (!voice.number || before + awake == 0) continue;
    const std::size_t size = sizeOf(*voice.sound);
    for (std::size_t i = 0; i < count && voice.number;) {
      std::size_t part = play(voice, out ? &buffer[i] : nullptr, std::min(count - i, size - voice.position));
      i += part;
      voice.position += part;
      if (voice.position < size) continue;
      voice.position = voice.from;
      // Its memory is freed by `deliver`: the device can't wait for that.
      if (--voice.playsLeft <= 0 || voice.from >= size) voice.number = 0;
    }
    if (voice.leaving && voice.heard <= 0) voice.number = 0;
  }
  if (!out) return;
  for (std::size_t i = 0; i < count; ++i)
    out[i] = finish(buffer[i] * (before + (awake - before) * double(i) / double(count)));
  if (recording.is_open()) {
    recording.write(reinterpret_cast<const char*>(out), std::streamsize(count * 2));
    recorded += std::uint32_t(count * 2);
  }
}

// The device's own thread. A sound service that doesn't answer may hold up each of these calls for ever.
void attendDevice(std::future<void> left) {
  constexpr std::chrono::seconds kLook(2);  // how often it sees whether the sound service was started anew
  SDL_AudioSpec wanted{};
  wanted.freq = Sound::kRate;
  wanted.format = AUDIO_S16SYS;
  wanted.channels = 2;
  wanted.samples = kBlock;
  wanted.callback = [](void*, Uint8* out, int size) {
    asked = true;
    mix(reinterpret_cast<std::int16_t*>(out), std::size_t(size) / 2);
  };
  auto open = [&wanted] {
    SDL_AudioDeviceID opened = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (opened) SDL_PauseAudioDevice(opened, 0);
    return opened;
  };
  SDL_AudioDeviceID device = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 ? open() : 0;
  if (!device) return base::log("no sound device: {}", SDL_GetError());
  while (left.wait_for(kLook) == std::future_status::timeout) {
    if (SDL_GetAudioDeviceStatus(device) != SDL_AUDIO_STOPPED) continue;
    SDL_CloseAudioDevice(device);
    device = open();
  }
  SDL_CloseAudioDevice(device);
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

// All that plays waits for a device that opens or stalls, but not for long: it would be heard at once when that wakes.
bool isHeard() {
  constexpr double kPatience = 2000;  // ms
  if (asked.exchange(false)) lastAsked = Clock::now();
  return closed.valid() && Clock::now() - lastAsked < kPatience;
}

void writeHeader() {
  struct {
    char riff[4] = {'R', 'I', 'F', 'F'};
    std::uint32_t size = 36 + recorded;
    char wave[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
    std::uint32_t formatSize = 16;
    std::uint16_t format = 1, sides = 2;
    std::uint32_t rate = Sound::kRate, bytesASecond = Sound::kRate * 4;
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
  if (file->rate() != kRate) {  // rare: nearest samples will do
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

static std::size_t placeAt(double milliseconds, const Sound& sound) {
  return std::min(std::size_t(std::max(0., milliseconds) * Sound::kRate / 1000) * 2, sizeOf(sound) - 2);
}

static std::uint32_t startIn(
    std::span<Voice> free, std::shared_ptr<const Sound> sound, double from, int plays, double volume) {
  if (!sound || !sizeOf(*sound)) return 0;
  const std::size_t place = placeAt(from, *sound);
  Voice made{0, sound, place, place, std::max(1, plays)};
  made.glide(volume, 0);
  std::lock_guard lock(mutex);
  auto voice = std::ranges::find(free, 0u, &Voice::number);
  if (voice == free.end()) return 0;
  if (++lastNumber == 0) ++lastNumber;
  made.number = lastNumber;
  std::swap(*voice, made);
  return lastNumber;
}

std::uint32_t Voices::start(std::shared_ptr<const Sound> sound, double from, int plays, double volume) {
  return startIn(std::span(voices).first(kVoices - kKept), std::move(sound), from, plays, volume);
}

void Voices::stop(std::uint32_t number) {
  Voice stopped;
  std::lock_guard lock(mutex);
  if (Voice* voice = find(number)) std::swap(stopped, *voice);
}

void Voices::leave(std::uint32_t number, double within) {
  std::lock_guard lock(mutex);
  Voice* voice = find(number);
  if (!voice) return;
  voice->glide(0, within);
  voice->leaving = true;
}

void Voices::setVolume(std::uint32_t number, double volume, double within) {
  std::lock_guard lock(mutex);
  if (Voice* voice = find(number)) voice->glide(volume, within);
}

double Voices::position(std::uint32_t number) {
  std::lock_guard lock(mutex);
  Voice* voice = find(number);
  return voice ? double(voice->position) / 2 * 1000 / Sound::kRate : 0;
}

void Voices::seek(std::uint32_t number, double position) {
  std::lock_guard lock(mutex);
  if (Voice* voice = find(number)) voice->position = placeAt(position, *voice->sound);
}

bool Voices::playing(std::uint32_t number) {
  std::lock_guard lock(mutex);
  return find(number);
}

base::Ref<Channel> Channel::start(
    const base::Life& life, std::shared_ptr<const Sound> sound, double from, int plays, double volume,
    std::function<void()> ended) {
  std::uint32_t voice = startIn(voices, std::move(sound), from, plays, volume);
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

void Channel::leave(double within) {
  Voices::leave(std::exchange(voice_, 0), within);
  ended_ = nullptr;
}

void Mixer::open() {
  clockStart = lastAsked = Clock::now();
  mixed = 0;
  if (Clock::steppedByHand() || closed.valid()) return;
  leaving = {};
  std::packaged_task<void(std::future<void>)> attend(attendDevice);
  closed = attend.get_future();
  std::thread(std::move(attend), leaving.get_future()).detach();
}

void Mixer::close() {
  constexpr std::chrono::seconds kPatience(1);
  if (closed.valid()) {
    leaving.set_value();
    std::exchange(closed, {}).wait_for(kPatience);
  }
  record("");
  std::lock_guard lock(mutex);
  for (Voice& voice : voices) voice = Voice();
  standing = false;
}

void Mixer::pause(bool paused) {
  std::lock_guard lock(mutex);
  standing = paused;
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
  if (isHeard()) {
    clockStart = Clock::now();
    mixed = 0;
  } else {
    // Just as much as time has passed, so that ends come when they should and every play repeats exactly.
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
    Voice over;
    std::lock_guard lock(mutex);
    if (!voice.number) std::swap(over, voice);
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
