#pragma once
// Sounds and the mixer. The mixer runs on the device's own thread, or on the clock while no device asks for samples,
// and can write what it plays to a file.
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/Bytes.h"
#include "base/Scope.h"
#include "platform/sound/Mp3.h"

namespace platform {

// May be shared between threads.
class Sound {
 public:
  static constexpr int kRate = 44100;
  // None when the bytes are no MP3. A tune stays one, and is decoded as it plays; what is short is decoded at once.
  static std::shared_ptr<const Sound> fromMp3(base::Bytes mp3);

  std::vector<std::int16_t> samples;  // left, right, left…
  std::unique_ptr<Mp3> tune;          // instead of them; the mixer's own
};

// Playing sounds, by number. Every call may come from any thread.
class Voices {
 public:
  // `plays`: 0 and 1 both mean once. Each play begins at `from` ms. Returns 0 when no voice is free; two are
  // kept for channels, so that music begins whatever goes on, also while other music leaves.
  static std::uint32_t start(std::shared_ptr<const Sound> sound, double from, int plays, double volume);
  static void stop(std::uint32_t voice);
  static void leave(std::uint32_t voice, double within);  // fades away within so many ms, then stops
  static void setVolume(std::uint32_t voice, double volume, double within = 0);
  static double position(std::uint32_t voice);             // ms within the present play
  static void seek(std::uint32_t voice, double position);  // of the present play alone
  static bool playing(std::uint32_t voice);                // false after its last play
};

// A voice of the main thread. Falls silent with its last reference.
class Channel : public base::Object {
 public:
  // `ended` comes once, after the last play; never after `stop`. None when no voice is free.
  static base::Ref<Channel> start(
      const base::Life& life, std::shared_ptr<const Sound> sound, double from = 0, int plays = 1, double volume = 1,
      std::function<void()> ended = {});
  explicit Channel(std::uint32_t voice) : voice_(voice) {}
  ~Channel() override { stop(); }
  double position() const { return Voices::position(voice_); }
  void seek(double position) { Voices::seek(voice_, position); }
  void setVolume(double volume, double within = 0) { Voices::setVolume(voice_, volume, within); }  // glides so many ms
  void stop();
  void leave(double within);  // the same, but fades away within so many ms, whoever forgets it

 private:
  friend class Mixer;
  std::uint32_t voice_;
  base::Life life_;
  std::function<void()> ended_;
};

class Mixer {
 public:
  static void open();
  static void close();                          // waits a second at most for a device that doesn't answer
  static void pause(bool paused);               // everything stands where it is, and what starts meanwhile waits
  static void record(const std::string& file);  // WAV of all that is played from now on; empty: stop
  static void deliver();  // called by the main loop: end notices, and the mixing itself while no device asks for it
};

}  // namespace platform
