#pragma once
// Sounds, and the mixer that plays them. The mixer runs on the thread of the sound device. Without a device, it runs in
// the main loop, and follows the clock.
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/Bytes.h"
#include "base/Scope.h"
#include "platform/sound/Mp3.h"

namespace platform {

// A loaded sound. Several threads can use it.
class Sound {
 public:
  static constexpr int kRate = 44100;
  // Null if the MP3 can't be decoded. Sounds of more than 5 seconds are decoded while they play, if their sample rate
  // is `kRate`. All others are decoded immediately.
  static std::shared_ptr<const Sound> fromMp3(base::Bytes mp3);

  std::vector<std::int16_t> samples;  // left, right, left…
  std::unique_ptr<Mp3> tune;          // for long sounds, instead of `samples`; only the mixer uses it
};

// The sounds that are playing. Each has a number. All functions can be called from any thread.
class Voices {
 public:
  // Returns the number, or 0 if the sound is missing or too many are playing. `plays`: how many times it is played; 0
  // also means once. `from`: where it begins each time, in ms. Two voices are reserved for `Channel`, so that a new
  // track can start while the old one fades out.
  static std::uint32_t start(std::shared_ptr<const Sound> sound, double from, int plays, double volume);
  static void stop(std::uint32_t voice);
  static void fadeOut(std::uint32_t voice, double within);  // fades out within this time in ms, then stops
  static void setVolume(std::uint32_t voice, double volume, double within = 0);
  static double position(std::uint32_t voice);             // in ms
  static void seek(std::uint32_t voice, double position);  // doesn't change where the next repetition begins
  static bool playing(std::uint32_t voice);                // false after the last repetition
};

// A playing sound, only for the main thread. It stops when its last reference is released.
class Channel : public base::Object {
 public:
  // Calls `ended` once, after the last repetition, but not after `stop` or `fadeOut`. Returns null if the sound is
  // missing or too many are playing.
  static base::Ref<Channel> start(
      const base::Life& life, std::shared_ptr<const Sound> sound, double from = 0, int plays = 1, double volume = 1,
      std::function<void()> ended = {});
  explicit Channel(std::uint32_t voice) : voice_(voice) {}
  ~Channel() override { stop(); }
  double position() const { return Voices::position(voice_); }
  void seek(double position) { Voices::seek(voice_, position); }
  // Changes the volume gradually within this time in ms.
  void setVolume(double volume, double within = 0) { Voices::setVolume(voice_, volume, within); }
  void stop();
  void fadeOut(double within);  // fades out within this time in ms, even if the channel is released

 private:
  friend class Mixer;
  std::uint32_t voice_;
  base::Life life_;
  std::function<void()> ended_;
};

class Mixer {
 public:
  static void open();
  // Fades out all sounds. This takes about 20 ms, or up to 1 s if the computer is busy. Call it before the objects
  // that play sounds are deleted, since a sound that stops abruptly clicks.
  static void fadeOut();
  static void close();                          // waits up to a second for the sound device
  static void pause(bool paused);               // also pauses sounds that start meanwhile
  static void record(const std::string& file);  // records everything to a WAV file; "": stops recording
  static void deliver();  // called by the main loop: calls `ended`, and mixes if there is no device
};

}  // namespace platform
