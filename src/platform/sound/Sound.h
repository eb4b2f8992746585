#pragma once
// Sounds and the mixer. The mixer runs on the device's own thread, or on the stepped clock, and can write what it
// plays to a file. All notices come on the main thread.
#include <functional>
#include <memory>
#include <string>

#include "base/Bytes.h"
#include "base/Scope.h"

namespace platform {

class Channel;

// Decoded samples; may be shared between threads. None when the bytes are no MP3.
class Sound {
 public:
  static std::shared_ptr<const Sound> decode(const base::Bytes& mp3);
  virtual ~Sound() = default;
  virtual double length() const = 0;  // ms
};

class Channel : public base::Object {
 public:
  // `plays`: 0 and 1 both mean once. Each play begins at `from`. None when no channel is free.
  // `ended` comes once, after the last play; never after `stop`.
  static base::Ref<Channel> start(const base::Life& life, std::shared_ptr<const Sound> sound, double from = 0,
                                  int plays = 1, double volume = 1, std::function<void()> ended = {});
  virtual double position() const = 0;  // ms within the present play
  virtual void setVolume(double volume) = 0;
  virtual void stop() = 0;
};

class Mixer {
 public:
  static void open();   // without a device it plays silently on the clock: end notices still come
  static void close();
  static void record(const std::string& file);  // WAV of all that is played from now on; empty: stop
  static void advance(double milliseconds);      // stepped time: mixes just as much
  static void deliver();                         // end notices, called by the main loop
};

}  // namespace platform
